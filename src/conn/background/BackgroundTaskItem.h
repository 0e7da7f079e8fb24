// One background job: a form that a script handed over and that must reach the server even when the network
// comes and goes.
#pragma once

#include "conn/DirectFormSubmitInfo.h"
#include "os/base/ArrayList.h"
#include "os/base/LinkerHashMap.h"

class BackgroundTaskItem : public Object {
  public:
    JRef<ArrayList*> dataList = new ArrayList();                // of DirectFormSubmitInfo
    JRef<LinkerHashMap*> requestHeaders = new LinkerHashMap();  // "url" and "queryUrl" among them
    /// Those that the script has given, as a login.
    std::vector<std::pair<std::string, std::string>> ownHeaders;
    JRef<ByteStream*> formSubmitId = new ByteStream();  // a digest of the fields and of what the files were
    bool isOnlyWifi = false;
    bool isOfDemo = false;  // made by an app of the demo centre
    int requestId = 0;      // also the job's row in the job store
    long totalLength = 0;   // of the upload; set by the uploader, like the next
    JRef<String*> jobName = new String();
    long receivedLength = 0;         // what the server already has
    bool hasPerhapsArrived = false;  // an earlier try has ended without a word

    /// From the job's parameters as a script gives them; none when the text is no JSON object.
    static JRef<BackgroundTaskItem*> initWithHttpParameterJson(const JRef<String*>& json);
    JRef<ByteStream*> getSubmitFormId() const;
};
