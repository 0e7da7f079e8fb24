#include "html/js/net/JSResponseInfoValue.h"

#include "conn/AuthenticationManager.h"
#include "html/js/engine/ScriptClass.h"

using enum ScriptProperty::Access;

ScriptValue JSResponseInfoValue::create() {
    return responseInfoClass_.of(new JSResponseInfoValue);
}

const ScriptClass JSResponseInfoValue::responseInfoClass_{
    .name = "ResponseInfo",
    .properties = {{"objName", 0, ReadOnly, "responseinfo"},
                   {"responseText", 1, Enumerable,
                    [](ScriptCall&) { return AuthenticationManager::getInstance()->getResponseText(); }},
                   {"status", 2, Enumerable,
                    [](ScriptCall&) { return AuthenticationManager::getInstance()->getStatus(); }}},
};
