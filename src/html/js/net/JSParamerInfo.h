// A name and a value in one script object: "ParameterInfo" for what another program has handed over,
// "CacheInfo" for an entry of the page cache, "PushParamInfo" for a value that goes with a subscription,
// "ParamerInfo" for whatever a script likes.
#pragma once

#include "html/js/engine/ScriptClass.h"

class ParamerInfo : public Object {
  public:
    JRef<String*> key = new String;
    JRef<String*> value = new String;
};

struct JSParamerInfo {
    static const ScriptClass paramerInfoClass_;
};
struct JSParamerInfoValue {
    static const ScriptClass parameterInfoClass_;
};
struct JSCacheInfoValue {
    static const ScriptClass cacheInfoClass_;
};
struct JSPushParamInfoValue {
    static const ScriptClass pushParamInfoClass_;
};
