#include "html/js/device/JSPositionValues.h"

#include "html/js/FieldRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/gps/CellIdInfoView.h"
#include "html/view/gps/GpsView.h"
#include "html/view/gps/LocationView.h"
#include "os/base/Numbers.h"
#include "os/base/Texts.h"
#include "platform/device/NSString.h"

using enum ScriptProperty::Access;

namespace {

template <class V, auto text>
std::string field(V& view) {
    return view.*text;
}

/// In kilometres.
ScriptValue getDistance(ScriptCall& call) {
    CLLocationCoordinate2D from, to;
    if (call.count() != 4 || !call[0].toNumber(from.latitude) || !call[1].toNumber(from.longitude) ||
        !call[2].toNumber(to.latitude) || !call[3].toNumber(to.longitude))
        return call.fail();
    return fixedDecimals(metresBetween(from, to) / 1000, 2);
}

ScriptValue startGetLocationInfo(LocationView& view, ScriptCall& call) {
    if (call.count() < 2) return call.fail();
    if (call.script()) view.start = call.script()->start();
    view.startGetLocationInfo(call[0].text(), call[1].text(),
                              call.count() == 3 ? call[2].text() : newString("wgs84ll"));
    return {};
}

JRef<String*> addressPart(LocationView& view, ScriptCall& call) {
    const std::string name(call.property()->signature.name);
    return view.getAddressComponent(name == "streetNumber" ? "street_number" : name);
}

void doNothing(ScriptCall&) {}

ScriptValue takeOneArgument(ScriptCall& call) {
    return call.count() == 1 ? ScriptValue() : call.fail();
}

}  // namespace

const ScriptClass JSPositionValues::gpsClass_{
    .name = "Gps",
    .construct = [](ScriptCall& call) { return new GpsView(call.page()); },
    .properties =
        {FieldRows::callback<&GpsView::callback>(
             0,
             "onCallback -> function() // when the position is there, or can't be had, but not while the "
             "device searches or once the page has closed: book first, and send the place after it"),
         {"latitude // degrees", 1, ReadOnly, field<GpsView, &GpsView::latitude>},
         {"longitude // degrees, in six digits: 121.474 may be 50 metres off", 2, ReadOnly,
          field<GpsView, &GpsView::longitude>},
         {"locationtime // for people to read, in their language. For a Date or a database take new "
          "Date().toString() in onCallback",
          3, Enumerable, field<GpsView, &GpsView::locationTime>},
         {"objName", 4, Enumerable, "gps"},
         {"accuracy // metres. The first position may be kilometres off: start again while this is too large",
          5, ReadOnly, field<GpsView, &GpsView::accuracy>},
         {"altitude // metres", 6, ReadOnly, field<GpsView, &GpsView::altitude>},
         {"speed // metres a second", 7, ReadOnly, field<GpsView, &GpsView::speed>}},
    .methods = {{"startPosition() // begin onCallback with stopPosition(): else a later failure calls it "
                 "again, and the next startPosition does nothing",
                 [](GpsView& view) { view.StarGps(); }},
                {"stopPosition()", [](GpsView& view) { view.StopGps(); }},
                {"isSuccess() -> boolean", [](GpsView& view) { return view.isSuccess(); }},
                {"setTimeout(ignored...) // has no effect", doNothing},
                {"getDistance(latitude, longitude, latitude2, longitude2) -> text // kilometres",
                 getDistance}},
};

const ScriptClass JSPositionValues::gpsElementClass_{
    .name = "Gps",
    .base = &JSElementValue::elementClass_,
    .properties = gpsClass_.properties,
    .methods = gpsClass_.methods,
};

const ScriptClass JSPositionValues::locationClass_{
    .name = "Location",
    .construct = [](ScriptCall&) { return new LocationView; },
    .properties = {{"objName", 0, Enumerable, "location"},
                   {"id", 1, ReadOnly},
                   FieldRows::callback<&LocationView::callbackFunction>(
                       2,
                       "onCallback -> function() // after an answer; without a network it doesn't run. Ask "
                       "isSuccess(): after a refusal location is still that of the place before"),
                   {"latitude // degrees", 3, ReadOnly, field<LocationView, &LocationView::latitudeText>},
                   {"longitude // degrees", 4, ReadOnly, field<LocationView, &LocationView::longitudeText>},
                   {"location // the whole address", 5, ReadOnly,
                    field<LocationView, &LocationView::addressText>},
                   {"locationtime // when it was found", 6, ReadOnly,
                    field<LocationView, &LocationView::locationTime>},
                   {"province", 7, ReadOnly, addressPart},
                   {"city", 8, ReadOnly, addressPart},
                   {"district", 9, ReadOnly, addressPart},
                   {"street", 10, ReadOnly, addressPart},
                   {"streetNumber", 11, ReadOnly, addressPart}},
    .methods = {{"startGetLocationInfo(latitude, longitude, coordType?)", startGetLocationInfo},
                {"startGetLocationInfobyCellId(ignored...) // does nothing", doNothing},
                {"stopGetLocationInfo()", [](LocationView& view) { view.stopGetLocationInfo(); }},
                {"isSuccess() -> boolean", [](LocationView& view) { return view.isSuccess(); }},
                {"setTimeout(milliseconds)",
                 [](LocationView& view, ScriptArgument time) {
                     view.setTimeout(NSString::intValue(time.text()->str()));
                 }},
                {"getMessageCode() -> number // 0: answered, 1: an empty answer or none, as without a "
                 "network, 3: not yet answered, 4: a fault",
                 [](LocationView& view) { return view.getMessageCode(); }}},
};

const ScriptClass JSPositionValues::baiduLocationClass_{
    .name = "BaiduLocation",
    .construct = [](ScriptCall&) { return new Object; },
    .properties = {{"onCallback -> function() // runs as soon as it is set: there is never a position", 0,
                    Enumerable, "", [](ScriptCall& call) { call[0].function().call(); }},
                   {"latitude", 1, ReadOnly, "0"},
                   {"longitude", 2, ReadOnly, "0"},
                   {"address", 3, ReadOnly, ""},
                   {"locationtime", 4, ReadOnly, ""},
                   {"statuscode", 5, ReadOnly, [](ScriptCall&) { return -1; }},
                   {"accuracy", 6, ReadOnly, "0"},
                   {"objName", 7, ReadOnly, "baidulocation"}},
    .methods = {{"setCoorType(ignored) // does nothing, as those below", takeOneArgument},
                {"setOpenGps(ignored)", takeOneArgument},
                {"disableCache(ignored)", takeOneArgument},
                {"setTimeout(ignored)", takeOneArgument},
                {"startPosition() // does nothing: use Gps", doNothing},
                {"stopPosition()", doNothing},
                {"isSuccess() -> false", [](ScriptCall&) { return false; }}},
};

const ScriptClass JSPositionValues::cellIdInfoClass_{
    .name = "cellIdInfo",
    .construct = [](ScriptCall&) { return new CellIdInfoView; },
    .properties = {{"objName", 0, Enumerable, "cellidinfo"},
                   {"id", 1, ReadOnly, ""},
                   {"cellId", 2, Enumerable, field<CellIdInfoView, &CellIdInfoView::cellId>},
                   {"countryCode", 3, Enumerable, field<CellIdInfoView, &CellIdInfoView::countryCode>},
                   {"networkCode", 4, Enumerable, field<CellIdInfoView, &CellIdInfoView::networkCode>},
                   {"locationAreaCode", 5, Enumerable,
                    field<CellIdInfoView, &CellIdInfoView::locationAreaCode>},
                   {"radioType", 6, Enumerable, field<CellIdInfoView, &CellIdInfoView::radioType>}},
};
