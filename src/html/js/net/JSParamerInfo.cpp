#include "html/js/net/JSParamerInfo.h"

static ScriptClass pairClass(const char* name, const char* objName) {
    using enum ScriptProperty::Access;
    return {
        .name = name,
        .construct = [](ScriptCall&) { return new ParamerInfo; },
        .properties = {{"objName", 0, ReadOnly, objName},
                       {"key", 1, Enumerable, [](ParamerInfo& info) { return info.key; },
                        [](ParamerInfo& info, ScriptArgument key) { info.key = key.text(); }},
                       {"value", 2, Enumerable, [](ParamerInfo& info) { return info.value; },
                        [](ParamerInfo& info, ScriptArgument value) { info.value = value.text(); }}},
    };
}

const ScriptClass JSParamerInfo::paramerInfoClass_ = pairClass("ParamerInfo", "paramerinfo");
const ScriptClass JSParamerInfoValue::parameterInfoClass_ = pairClass("ParameterInfo", "paramerinfo");
const ScriptClass JSCacheInfoValue::cacheInfoClass_ = pairClass("CacheInfo", "cacheinfo");
