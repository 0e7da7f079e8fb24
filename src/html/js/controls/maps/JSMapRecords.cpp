#include "html/js/controls/maps/JSMapRecords.h"

using enum ScriptProperty::Access;

namespace {

template <class Holder, auto field>
ScriptProperty text(const char* name, int number, ScriptProperty::Access access = Enumerable) {
    return {name, number, access, [](Holder& holder) { return holder.record.*field; },
            [](Holder& holder, ScriptArgument value) { holder.record.*field = value.text()->str(); }};
}

}  // namespace

template <>
const ScriptClass MapMark::scriptClass_{
    .name = "MapMark",
    .construct = [](ScriptCall&) { return new MapMark; },
    .properties = {{"objName", 0, ReadOnly, "mapmark"},
                   text<MapMark, &MapMarkInfo::id>("id", 1),
                   text<MapMark, &MapMarkInfo::longitude>("longitude // degrees", 2),
                   text<MapMark, &MapMarkInfo::latitude>("latitude // degrees", 3),
                   text<MapMark, &MapMarkInfo::name>("name", 4),
                   text<MapMark, &MapMarkInfo::city>("city", 5),
                   text<MapMark, &MapMarkInfo::description>("description", 6),
                   text<MapMark, &MapMarkInfo::icon>("icon", 7),
                   text<MapMark, &MapMarkInfo::tipIcon>("tipicon // the picture in its bubble", 8),
                   text<MapMark, &MapMarkInfo::tipHref>("tiphref // the link of its bubble", 9),
                   {"isShow // of the points of a line or polygon: whether it has a sign", 10, Enumerable,
                    [](MapMark& mark) { return mark.record.isShow; },
                    [](MapMark& mark, ScriptArgument value) {
                        mark.record.isShow = value.text()->equals("true");
                    }},
                   text<MapMark, &MapMarkInfo::coorType>(
                       "coorType // 'wgs84ll' for degrees of a satellite receiver", 11)},
};

template <>
const ScriptClass AddrInfo::scriptClass_{
    .name = "AddrInfo",
    .properties = {{"objName", 0, ReadOnly, "addrinfo"},
                   text<AddrInfo, &AddrInfoValue::address>("address", 1, ReadOnly),
                   text<AddrInfo, &AddrInfoValue::longitude>("longitude // degrees", 2, ReadOnly),
                   text<AddrInfo, &AddrInfoValue::latitude>("latitude // degrees", 3, ReadOnly),
                   text<AddrInfo, &AddrInfoValue::name>("name", 4, ReadOnly),
                   text<AddrInfo, &AddrInfoValue::city>("city", 5, ReadOnly)},
};

template <>
const ScriptClass JSGmapInfo::scriptClass_{
    .name = "GmapInfo",
    .construct = [](ScriptCall&) { return new JSGmapInfo; },
    .properties = {{"objName", 0, ReadOnly, "GmapInfo"},
                   text<JSGmapInfo, &AddressInfo::storeName>("storeName // the place's name", 1),
                   text<JSGmapInfo, &AddressInfo::longitude>("longitude // degrees", 2),
                   text<JSGmapInfo, &AddressInfo::latitude>("latitude // degrees", 3),
                   text<JSGmapInfo, &AddressInfo::description>(
                       "description // gives way to the distance once the user is found", 4),
                   {"isshow // has no effect", 5, Enumerable,
                    [](JSGmapInfo& info) { return info.record.isShow; },
                    [](JSGmapInfo& info, ScriptArgument value) { info.record.isShow = value.boolean(true); }},
                   text<JSGmapInfo, &AddressInfo::imgPath>("imgPath // a picture in place of its pin", 6),
                   {"callback -> function() // after a tap on its bubble",
                    7,
                    Enumerable,
                    {},
                    [](JSGmapInfo& info, ScriptArgument value) {
                        if (const ScriptObject function = value.function()) info.record.callback = function;
                    }}},
};
