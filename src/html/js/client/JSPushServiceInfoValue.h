// "PushServiceInfo" for page scripts: where push messages come from, and whether the client has subscribed.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSPushServiceInfoValue : public Object {
  public:
    JRef<String*> url;
    bool isSubscribed = false;

    static const ScriptClass pushServiceInfoClass_;
};
