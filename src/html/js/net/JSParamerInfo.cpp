#include "html/js/net/JSParamerInfo.h"

#include "html/js/FieldRows.h"

static ScriptClass pairClass(const char* name, const char* objName) {
    using enum ScriptProperty::Access;
    return {
        .name = name,
        .construct = [](ScriptCall&) { return new ParamerInfo; },
        .properties = {{"objName", 0, ReadOnly, objName},
                       FieldRows::text<&ParamerInfo::key>("key", 1),
                       FieldRows::text<&ParamerInfo::value>("value", 2)},
    };
}

const ScriptClass JSParamerInfo::paramerInfoClass_ = pairClass("ParamerInfo", "paramerinfo");
const ScriptClass JSParamerInfoValue::parameterInfoClass_ = pairClass("ParameterInfo", "paramerinfo");
const ScriptClass JSCacheInfoValue::cacheInfoClass_ = pairClass("CacheInfo", "cacheinfo");
const ScriptClass JSPushParamInfoValue::pushParamInfoClass_ = pairClass("PushParamInfo", "pushParamInfo");
