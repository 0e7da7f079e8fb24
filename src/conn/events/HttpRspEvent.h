// An answer for the module or script that asked for it, with the requester's own marks handed back.
#pragma once

#include "event/HttpReqEvent.h"
#include "os/global/Origin.h"

class HttpRspEvent : public EventObj {
  public:
    static constexpr int Type = 25;
    HttpRspEvent() : EventObj(Type) {}

    int refId = -1;                                 // the session of a script request
    int requestType = -1;                           // an HttpRequestType
    JRef<String*> savedPath;                        // the file that a direct download was saved to
    JRef<ByteStream*> filePath = new ByteStream();  // the file that took the answer
    WeakRef<View> callerView;
    WeakRef<Object> formView;  // who asked, as the request named him
    JRef<LinkerHashMap*> headers = new LinkerHashMap();
    JRef<ByteStream*> body = new ByteStream();
    JRef<String*> tagText = new String();
    int responseEventType = -1;
    int status = 200;
    std::string user;                          // who was registered when it was asked for; empty: anybody
    bool isTold = false;                       // the user knows why no answer came
    std::string failure;                       // name of the text for him when no script hears of it
    JRef<String*> appId;                       // of the request
    JRef<String*> askingAppId = new String();  // whose rules for faults hold; empty once it has been closed

    /// Somebody else may have registered since, also while the event was on its way.
    bool isForUserInForce() const { return user.empty() || user == Origin::inForce(); }
};
