#include "html/js/client/JSRegisterinfoValue.h"

#include "conn/Registration.h"
#include "event/Alerts.h"
#include "html/js/client/JSSettingInfoValue.h"

using enum ScriptProperty::Access;

namespace {

template <auto Field, auto FindFault>
ScriptProperty checkedRow(const char* name, int id) {
    return {name, id, Enumerable, [](JSRegisterinfoValue& user) { return user.*Field; },
            [](JSRegisterinfoValue& user, ScriptCall& call) {
                const JRef<String*> text = call[0].text();
                if (const char* fault = FindFault(text)) {
                    Utils::showAlertTexts(AlertError, "common.tip", fault);
                    call.fail();
                } else {
                    user.*Field = text;
                }
            }};
}

}  // namespace

JSRegisterinfoValue::JSRegisterinfoValue(const HtmlPage* page) {
    const JRef<OaSetInfo*> settings = JSSettingInfoValue::recordFor(page);
    phone = settings->phone_;
    name = settings->name_;
    enterpriseCode = settings->ec_;
}

const ScriptClass JSRegisterinfoValue::registerinfoClass_{
    .name = "RegisterInfo",
    .construct = [](ScriptCall& call) { return new JSRegisterinfoValue(call.page()); },
    .properties =
        {
            {"objName", 0, ReadOnly, "registerinfo"},
            checkedRow<&JSRegisterinfoValue::phone, Registration::phoneFault>(
                "phone // for a wrong value, here and below, the user gets an alert and the script ends", 1),
            checkedRow<&JSRegisterinfoValue::name, Registration::nameFault>("username", 2),
            checkedRow<&JSRegisterinfoValue::enterpriseCode, Registration::enterpriseCodeFault>(
                "ec // the enterprise code", 3),
        },
};
