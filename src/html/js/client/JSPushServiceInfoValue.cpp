#include "html/js/client/JSPushServiceInfoValue.h"

using enum ScriptProperty::Access;

const ScriptClass JSPushServiceInfoValue::pushServiceInfoClass_{
    .name = "PushServiceInfo",
    .construct = [](ScriptCall&) { return new JSPushServiceInfoValue; },
    .properties = {{"pushserviceurl", 0, ReadOnly,
                    [](JSPushServiceInfoValue& service) { return service.url; }},
                   {"isSubscribed", 1, Enumerable,
                    [](JSPushServiceInfoValue& service) { return service.isSubscribed; }}},
};
