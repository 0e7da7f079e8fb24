// Asks the logic module to download a file. Links say the same as a text whose fields are joined by ".*"
// ("script:download.app.*charset.*name.*address"); inside the client the fields stay apart, so that an
// address or a name may hold anything.
#pragma once

#include "event/EventObj.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"

struct DownloadFields {
    enum class Purpose {
        Keep,   // goes into the list of downloads
        Open,   // is handed to another program
        Script  // its path goes to callbackRecord
    };

    DownloadFields(Purpose purpose, const JRef<String*>& app, const JRef<String*>& address)
        : purpose(purpose), appId(newString(cText(app))), url(newString(cText(address))) {}

    Purpose purpose;
    JRef<String*> appId;
    JRef<String*> url;
    JRef<String*> charset;
    JRef<String*> fileName;               // none: the server or the address names it
    JRef<LinkerHashMap*> formValues;      // sent along
    bool background = false;              // without progress
    bool isUnasked = false;               // see RequestFields
    bool mayReplace = false;              // fetches a file again that is there, without a question
    JRef<Object*> callbackRecord;         // a DownloadCaller
    JRef<String*> pageId = new String();  // uniqueId of the page that asks
};

class DownloadEvent : public EventObj, public DownloadFields {
  public:
    static constexpr int Type = 200;

    DownloadEvent(Purpose purpose, const JRef<String*>& app, const JRef<String*>& address)
        : EventObj(Type), DownloadFields(purpose, app, address) {}
};
