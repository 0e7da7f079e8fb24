#include "html/js/device/JSSensorValue.h"

using enum ScriptProperty::Access;

const ScriptClass JSSensorValue::sensorClass_{
    .name = "Sensor",
    .construct = [](ScriptCall&) { return new JSSensorValue; },
    .properties = {{"to", 0, Enumerable, ""},
                   {"cc", 1, Enumerable, ""},
                   {"bcc", 2, Enumerable, ""},
                   {"subject", 3, Enumerable, ""},
                   {"body", 4, Enumerable, ""},
                   {"attach", 5, Enumerable}},
    .methods = {{"show() // does nothing", [](JSSensorValue&) {}},
                {"addAttachment(ignored...) // does nothing: use MailObject", [](JSSensorValue&) {}}},
};
