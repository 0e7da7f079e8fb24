#include "html/js/client/JSPushInfoValue.h"

using enum ScriptProperty::Access;

namespace {

using Message = PnsPushMsgInfo;

template <auto Field>
ScriptProperty row(const char* name, int id) {
    return {name, id, Enumerable, [](Message& message) { return message.*Field; }};
}

}  // namespace

const ScriptClass JSPushInfoValue::pushInfoClass_{
    .name = "PushInfo",
    .construct = [](ScriptCall&) { return new Message; },
    .properties = {{"objName", 0, ReadOnly, "pushinfo"},
                   row<&Message::rid>("rid", 1),
                   {"doctype", 2, Enumerable, "form_kest"},
                   row<&Message::docid>("docid", 3),
                   row<&Message::title>("title", 4),
                   row<&Message::updatetime>("updated", 5),
                   row<&Message::appid>("appid", 6),
                   row<&Message::channelid>("channel", 7),
                   row<&Message::channelid>("channelid", 8),
                   row<&Message::isread>("isread", 9),
                   row<&Message::identifier>("identifier", 10),
                   row<&Message::operator_>("operator", 11),
                   row<&Message::parameter>("parameter", 12)},
};

const ScriptClass JSPNSPushInfoValue::pnsPushInfoClass_{
    .name = "PushInfo",
    .base = &JSPushInfoValue::pushInfoClass_,
    .properties = {row<&Message::rid>("rid", 0),
                   row<&Message::docid>("docid", 1),
                   row<&Message::title>("title", 2),
                   row<&Message::appid>("appid", 3),
                   {"hasattach", 4, Enumerable, [](Message& message) { return message.hasattach != 0; }},
                   row<&Message::nextaction>("nextaction", 5),
                   row<&Message::updatetime>("updated", 6),
                   row<&Message::channelid>("channel", 8),
                   row<&Message::channelid>("channelid", 9),
                   row<&Message::isread>("isread", 10),
                   row<&Message::identifier>("identifier", 11),
                   row<&Message::operator_>("operator", 12),
                   row<&Message::parameter>("parameter", 13)},
};
