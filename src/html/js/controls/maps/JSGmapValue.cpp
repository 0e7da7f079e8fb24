// The script object of "gmap". A call with the wrong number of arguments ends the script.
#include "html/js/controls/maps/JSMapRecords.h"
#include "html/js/controls/maps/JSMapValues.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"

using enum ScriptProperty::Access;

namespace {

template <bool GmapView::*field>
ScriptProperty flag(const char* name, int number) {
    return {name, number, Enumerable, [](GmapView& view) { return view.*field; },
            [](GmapView& view, ScriptArgument value) { view.*field = value.boolean(true); }};
}

template <double CLLocationCoordinate2D::*part>
std::string centerDegrees(GmapView& view) {
    return degreesText(view.controller() ? view.controller()->mapView().centerCoordinate().*part : 0);
}

ScriptValue locations(GmapView& view) {
    ScriptValue::List list;
    if (!view.controller()) return list;
    for (const auto& annotation : view.controller()->mapView().annotations()) {
        AddressInfo entry;
        entry.storeName = annotation->title;
        list.push_back(JSGmapInfo::of(entry));
    }
    return list;
}

ScriptValue setGmapCenter(GmapView& view, ScriptCall& call) {
    CLLocationCoordinate2D place;
    if (call.count() != 2 || !call[0].toNumber(place.latitude) || !call[1].toNumber(place.longitude))
        return call.fail();
    if (view.controller()) view.controller()->setGmapCenter(place, "");
    return {};
}

ScriptValue add(GmapView& view, ScriptCall& call) {
    if (call.count() != 1) return call.fail();
    if (const JSGmapInfo* info = call[0].native<JSGmapInfo>()) view.add(info->record);
    return {};
}

ScriptValue removeAt(GmapView& view, ScriptCall& call) {
    if (call.count() != 1) return call.fail();
    view.remove(call[0].integer(0));
    return {};
}

}  // namespace

const ScriptClass JSGmapValue::gmapClass_{
    .name = "gmap",
    .base = &JSElementValue::elementClass_,
    .properties =
        {ElementRows::id(0),
         ElementRows::name(1),
         flag<&GmapView::isSatellite>("issatellite", 2),
         flag<&GmapView::isLine>("isline // whether ways lead from the user to the places that are shown", 3),
         flag<&GmapView::useSystemControl>(
             "usesystemcontrol // whether a tap on a bubble shows the way in the map program, not here", 4),
         {"centerlongitude", 5, ReadOnly, centerDegrees<&CLLocationCoordinate2D::longitude>},
         {"centerlatitude // degrees", 6, ReadOnly, centerDegrees<&CLLocationCoordinate2D::latitude>},
         {"locations -> GmapInfo[] // their storeName alone", 7, ReadOnly, locations}},
    .methods = {{"setGmapCenter(latitude, longitude) // map.setGmapCenter(31.2, 121.5). It leaves a pin "
                 "without a name there, which the user's next position brings back after a removeAll",
                 setGmapCenter},
                {"add(gmapInfo)", add},
                {"remove(index)", removeAt},
                {"removeAll()", [](GmapView& view) { view.removeAll(); }},
                {"refresh()", [](GmapView& view) { view.refresh(); }}},
};
