// A link to a server, followed by a page, a view or a script. The connection module makes an HttpReqEvent of
// its fields.
#pragma once

#include "event/HttpReqEvent.h"

class ConnentURLEvent : public EventObj, public RequestFields {
  public:
    static constexpr int Type = 41;

    ConnentURLEvent(const JRef<String*>& app, int type) : EventObj(Type) {
        requestType = type;
        appId = newString(cText(app));
    }

    signed char target = 0;                // a LinkTarget; sent as the parameter "target"
    JRef<String*> charset = new String();  // sent as a parameter when not empty
    bool fromView = false;                 // carried only
};
