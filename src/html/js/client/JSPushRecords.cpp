#include "html/js/client/JSPushRecords.h"

#include "html/js/FieldRows.h"
#include "view/push/ChannelInfo.h"

using enum ScriptProperty::Access;

// What the server calls "subscribed" scripts know as fixed, and its "selected" as subscribed.
const ScriptClass JSPushChannelInfoValue::pushChannelInfoClass_{
    .name = "ChannelInfo",
    .properties = {{"objName -> undefined", 0, ReadOnly, [](ChannelInfo&) {}},
                   {"id", 1, Enumerable, [](ChannelInfo& channel) { return channel.id; }},
                   {"name", 2, Enumerable, [](ChannelInfo& channel) { return channel.name; }},
                   {"description", 3, Enumerable, [](ChannelInfo& channel) { return channel.description; }},
                   {"isFixed // whether the server has subscribed to it for all", 4, Enumerable,
                    [](ChannelInfo& channel) { return channel.subscribed; }},
                   {"isSubscribed // whether the user has", 5, Enumerable,
                    [](ChannelInfo& channel) { return channel.selected; }}},
};

const ScriptClass JSPushTypeInfoValue::pushTypeInfoClass_{
    .name = "PushTypeInfo",
    .construct = [](ScriptCall&) { return new JSPushTypeInfoValue; },
    .properties = {FieldRows::text<&JSPushTypeInfoValue::type>("type", 0),
                   FieldRows::text<&JSPushTypeInfoValue::parameter>("parameter", 1)},
};
