#include "html/js/client/JSPushInfoValue.h"

#include "html/js/FieldRows.h"

using enum ScriptProperty::Access;
using FieldRows::shown;

using Message = PnsPushMsgInfo;

static constexpr char OperatorRow[] =
    "operator // 'update': it has replaced those of its identifier, perhaps before a script has heard of "
    "them. A 'delete' comes to no script";

const ScriptClass JSPushInfoValue::pushInfoClass_{
    .name = "PushInfo",
    .construct = [](ScriptCall&) { return new Message; },
    .properties = {{"objName", 0, ReadOnly, "pushinfo"},
                   shown<&Message::rid>("rid // the message's number on this device", 1),
                   {"doctype", 2, Enumerable, "form_kest"},
                   shown<&Message::docid>("docid // for openPushPage and deletePushInfo", 3),
                   shown<&Message::title>("title", 4),
                   shown<&Message::updatetime>("updated // when it came", 5),
                   shown<&Message::appid>("appid // as the server writes it: compare its toLowerCase()", 6),
                   shown<&Message::channelid>("channel", 7),
                   shown<&Message::channelid>("channelid", 8),
                   shown<&Message::isread>("isread // whether the user has opened it", 9),
                   shown<&Message::identifier>("identifier // by which a later one replaces it", 10),
                   shown<&Message::operator_>(OperatorRow, 11),
                   shown<&Message::parameter>("parameter // the sender's text for scripts", 12)},
};

const ScriptClass JSPNSPushInfoValue::pnsPushInfoClass_{
    .name = "PushInfo",
    .base = &JSPushInfoValue::pushInfoClass_,
    .properties = {shown<&Message::rid>("rid // the message's number on this device", 0),
                   shown<&Message::docid>("docid // for openPushPage and deletePushInfo", 1),
                   shown<&Message::title>("title", 2),
                   shown<&Message::appid>("appid", 3),
                   {"hasattach // whether it has files", 4, Enumerable,
                    [](Message& message) { return message.hasattach != 0; }},
                   shown<&Message::nextaction>("nextaction // the link that it opens", 5),
                   shown<&Message::updatetime>("updated // when it came", 6),
                   shown<&Message::channelid>("channel", 8),
                   shown<&Message::channelid>("channelid", 9),
                   shown<&Message::isread>("isread // whether the user has opened it", 10),
                   shown<&Message::identifier>("identifier // by which a later one replaces it", 11),
                   shown<&Message::operator_>(OperatorRow, 12),
                   shown<&Message::parameter>("parameter // the sender's text for scripts", 13)},
};
