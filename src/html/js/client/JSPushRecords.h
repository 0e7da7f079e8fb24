// The small records that page scripts exchange with their "PushManager".
#pragma once

#include "html/js/engine/ScriptClass.h"

/// "ChannelInfo": a channel that the server offers. The native object is the ChannelInfo itself.
struct JSPushChannelInfoValue {
    static const ScriptClass pushChannelInfoClass_;
};

/// "PushTypeInfo": a way on which messages reach the device, and the device's token there.
class JSPushTypeInfoValue : public Object {
  public:
    JRef<String*> type = new String();
    JRef<String*> parameter = new String();
    static const ScriptClass pushTypeInfoClass_;
};
