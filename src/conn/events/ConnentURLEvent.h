// A link to a server, followed by a page, a view or a script. The connection module turns it into an
// HttpReqEvent; the fields of the same names mean the same there.
#pragma once

#include "event/HttpReqEvent.h"

class ConnentURLEvent : public EventObj {
  public:
    static constexpr int Type = 41;

    ConnentURLEvent(const JRef<String*>& app, int type)
        : EventObj(Type), appId(newString(cText(app))), requestType(type) {}

    signed char target = 0;  // a LinkTarget; sent as the parameter "target"
    JRef<LinkerHashMap*> params = new LinkerHashMap();
    JRef<String*> pageUrl = new String();
    WeakRef<HtmlPage> page;
    int method = 2;
    JRef<String*> charset = new String();  // sent as a parameter when not empty
    WeakRef<View> callerView;
    JRef<String*> appId;
    int requestType;  // an HttpRequestType
    bool pageFlag = true;
    JRef<String*> pageParam = new String();
    JRef<String*> pageLocation = new String();
    bool background = false;
    std::shared_ptr<SubmitFormEvent> formEvent;
    bool imageRequest = false;
    int pushIdentifier = 0;
    JRef<String*> channelId = new String();
    int linkData = 0;
    JRef<HashMap*> extra;
    bool fromView = false;  // carried only
};
