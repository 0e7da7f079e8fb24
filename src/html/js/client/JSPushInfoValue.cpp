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
                   row<&Message::rid>("rid // the message's number on this device", 1),
                   {"doctype", 2, Enumerable, "form_kest"},
                   row<&Message::docid>("docid // for openPushPage and deletePushInfo", 3),
                   row<&Message::title>("title", 4),
                   row<&Message::updatetime>("updated // when it came", 5),
                   row<&Message::appid>("appid", 6),
                   row<&Message::channelid>("channel", 7),
                   row<&Message::channelid>("channelid", 8),
                   row<&Message::isread>("isread // whether the user has opened it", 9),
                   row<&Message::identifier>("identifier // by which a later one replaces it", 10),
                   row<&Message::operator_>("operator // 'update' or 'delete' of an earlier message", 11),
                   row<&Message::parameter>("parameter // the sender's text for scripts", 12)},
};

const ScriptClass JSPNSPushInfoValue::pnsPushInfoClass_{
    .name = "PushInfo",
    .base = &JSPushInfoValue::pushInfoClass_,
    .properties = {row<&Message::rid>("rid // the message's number on this device", 0),
                   row<&Message::docid>("docid // for openPushPage and deletePushInfo", 1),
                   row<&Message::title>("title", 2),
                   row<&Message::appid>("appid", 3),
                   {"hasattach // whether it has files", 4, Enumerable,
                    [](Message& message) { return message.hasattach != 0; }},
                   row<&Message::nextaction>("nextaction // the link that it opens", 5),
                   row<&Message::updatetime>("updated // when it came", 6),
                   row<&Message::channelid>("channel", 8),
                   row<&Message::channelid>("channelid", 9),
                   row<&Message::isread>("isread // whether the user has opened it", 10),
                   row<&Message::identifier>("identifier // by which a later one replaces it", 11),
                   row<&Message::operator_>("operator // 'update' or 'delete' of an earlier message", 12),
                   row<&Message::parameter>("parameter // the sender's text for scripts", 13)},
};
