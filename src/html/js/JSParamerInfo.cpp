#include "html/js/JSParamerInfo.h"

static ScriptClass parameterClass(const char* name) {
    using enum ScriptProperty::Access;
    return {
        .name = name,
        .construct = [](ScriptCall&) { return new ParamerInfo; },
        .properties = {{"objName", 0, ReadOnly, "paramerinfo"},
                       {"key", 1, Enumerable, [](ParamerInfo& info) { return info.key; },
                        [](ParamerInfo& info, ScriptArgument value) { info.key = value.text(); }},
                       {"value", 2, Enumerable, [](ParamerInfo& info) { return info.value; },
                        [](ParamerInfo& info, ScriptArgument value) { info.value = value.text(); }}},
    };
}

const ScriptClass JSParamerInfo::paramerInfoClass_ = parameterClass("ParamerInfo");
const ScriptClass JSParamerInfoValue::parameterInfoClass_ = parameterClass("ParameterInfo");
