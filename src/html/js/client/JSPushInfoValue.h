// "PushInfo" for page scripts: one push message. Writing to it changes nothing.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/db/PnsPushMsgInfo.h"

/// The one that scripts construct; it stays empty.
struct JSPushInfoValue {
    static const ScriptClass pushInfoClass_;
};

/// One that has been received: the same and a little more, under other numbers.
struct JSPNSPushInfoValue {
    static const ScriptClass pnsPushInfoClass_;
    static ScriptValue of(const JRef<PnsPushMsgInfo*>& message) { return pnsPushInfoClass_.of(message); }
};
