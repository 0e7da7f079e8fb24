#include "html/js/client/JSPushRecords.h"

#include "view/push/ChannelInfo.h"

using enum ScriptProperty::Access;

namespace {

template <class Record, JRef<String*> Record::*Field>
ScriptProperty textRow(const char* name, int id) {
    return {name, id, Enumerable, [](Record& record) { return record.*Field; },
            [](Record& record, ScriptArgument value) { record.*Field = value.text(); }};
}

using Param = JSPushParamInfoValue;
using Type = JSPushTypeInfoValue;

}  // namespace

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

const ScriptClass JSPushParamInfoValue::pushParamInfoClass_{
    .name = "PushParamInfo",
    .construct = [](ScriptCall&) { return new Param; },
    .properties = {{"objName", 0, ReadOnly, "pushParamInfo"},
                   textRow<Param, &Param::key>("key", 1),
                   textRow<Param, &Param::value>("value", 2)},
};

const ScriptClass JSPushTypeInfoValue::pushTypeInfoClass_{
    .name = "PushTypeInfo",
    .construct = [](ScriptCall&) { return new Type; },
    .properties = {textRow<Type, &Type::type>("type", 0), textRow<Type, &Type::parameter>("parameter", 1)},
};
