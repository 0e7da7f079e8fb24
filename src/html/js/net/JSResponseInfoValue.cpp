#include "html/js/net/JSResponseInfoValue.h"

#include "html/js/engine/ScriptClass.h"

using enum ScriptProperty::Access;

ScriptValue JSResponseInfoValue::create(const RegistrationAnswer& answer) {
    const JRef<JSResponseInfoValue*> info = new JSResponseInfoValue;
    info->answer = answer;
    return responseInfoClass_.of(info);
}

const ScriptClass JSResponseInfoValue::responseInfoClass_{
    .name = "ResponseInfo",
    .properties = {{"objName", 0, ReadOnly, "responseinfo"},
                   {"responseText", 1, Enumerable,
                    [](JSResponseInfoValue& info) { return info.answer.text; }},
                   {"status // 0 for a success, otherwise the server's code for the fault", 2, Enumerable,
                    [](JSResponseInfoValue& info) { return info.answer.status; }}},
};
