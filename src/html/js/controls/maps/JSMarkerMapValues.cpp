// The script objects of "baidumap" and "gaodemap". Their methods tell a failure by answering false.
#include "html/js/controls/maps/JSMapRecords.h"
#include "html/js/controls/maps/JSMapValues.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptArrays.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/view/maps/MapTagView.h"

using enum ScriptProperty::Access;
using enum MapParentView::ShapeKind;

namespace {

constexpr int LeastZoom = 3;
constexpr int MostZoom = 18;

std::string textOf(ScriptArgument value) {
    return value.text()->str();
}

// ---- What is seen

bool setCenter(MapTagView& view, ScriptCall& call) {
    const std::string longitude = textOf(call[0]), latitude = textOf(call[1]);
    if (longitude.empty() || latitude.empty()) return false;
    view.setCenter(longitude, latitude);
    return true;
}

bool setZoom(MapTagView& view, ScriptArgument level) {
    const int zoom = level.integer(0);
    if (zoom < LeastZoom || zoom > MostZoom) return false;
    view.setZoom(zoom);
    return true;
}

bool setMaptype(MapTagView& view, ScriptArgument type) {
    const JRef<String*> name = type.text()->toLowerCase();
    if (!name->equals("normal") && !name->equals("satellite")) return false;
    view.setMapTypeS(name);
    return true;
}

template <double CLLocationCoordinate2D::*part>
std::string currentDegrees(MapTagView& view) {
    return view.hasBeenShown() ? degreesText(view.map().currentPosition().*part) : "";
}

// ---- Marks

MapMarkInfo copyFor(const MapTagView& view, const MapMark& mark) {
    MapMarkInfo record = mark.record;
    if (!view.knowsCoorType()) record.coorType.clear();
    return record;
}

/// Copies the marks of the array that is the first argument, up to an element that is neither a mark nor
/// null. False when there is such a one, or no element at all.
bool readMarks(const MapTagView& view, ScriptCall& call, std::vector<MapMarkInfo>& marks) {
    bool isGood = false;
    visitElements(call, 0, [&](ScriptArgument element) {
        const auto* mark = dynamic_cast<MapMark*>(element.native<Object>());
        if (mark) marks.push_back(copyFor(view, *mark));
        isGood = mark || element.isNull();
        if (!isGood) noteScriptFault("The map shows none of these marks: one of them is no MapMark");
        return isGood;
    });
    return isGood;
}

bool addMark(MapTagView& view, ScriptArgument value) {
    const MapMark* mark = value.native<MapMark>();
    if (mark) view.map().addMark(copyFor(view, *mark));
    return mark != nullptr;
}

bool addMarks(MapTagView& view, ScriptCall& call) {
    std::vector<MapMarkInfo> marks;
    const bool isGood = readMarks(view, call, marks);
    for (const MapMarkInfo& mark : marks) view.map().addMarkElement(mark);
    if (isGood) view.map().addMarks();
    return isGood;
}

bool clearMark(MapTagView& view, ScriptArgument value) {
    const std::string id = textOf(value);
    return !id.empty() && view.map().clearMark(id);
}

ScriptValue getSelectedMark(MapTagView& view) {
    const auto selected = view.map().getSelectedMark();
    return selected ? MapMark::of(*selected) : nullptr;
}

bool startRoute(MapTagView& view, ScriptArgument value) {
    const std::string id = textOf(value);
    if (!id.empty()) view.map().startRoute(id);
    return !id.empty();
}

// ---- Searches

template <auto start>
void search(MapTagView& view, ScriptCall& call) {
    const std::string words = textOf(call[0]), city = textOf(call[1]);
    if (!words.empty() && !city.empty()) (view.*start)(words, city);
}

template <auto function>
ScriptProperty callBack(const char* name, int number) {
    return {name, number, Enumerable, {}, [](MapTagView& view, ScriptArgument value) {
                view.*function = value.function();
            }};
}

// ---- Lines and polygons

template <MapParentView::ShapeKind kind>
bool addShape(MapTagView& view, ScriptCall& call) {
    std::vector<MapMarkInfo> points;
    if (!readMarks(view, call, points)) return false;
    const std::string id = textOf(call[1]), style = textOf(call[2]);
    view.map().addShape(kind, points, id.empty() ? "1" : id, style);
    return true;
}

template <MapParentView::ShapeKind kind>
bool clearShape(MapTagView& view, ScriptArgument value) {
    const std::string id = textOf(value);
    if (!id.empty()) view.map().clearShape(kind, id);
    return !id.empty();
}

template <MapParentView::ShapeKind kind>
bool clearShapes(MapTagView& view) {
    view.map().clearShapes(kind);
    return true;
}

// ---- The tables

std::vector<ScriptProperty> properties(const char* objName) {
    return {
        ElementRows::id(0),
        {"maptype", 1, Enumerable, [](MapTagView& view) { return view.getMapTypeForJs(); }},
        {"zoom", 2, Enumerable, [](MapTagView& view) { return view.getZoom(); }},
        {"issetcenter -> true", 3, Enumerable, [](MapTagView&) { return true; }},
        {"objName", 4, ReadOnly, objName},
        callBack<&MapTagView::onGetAddrResult>("onGetAddrResult -> function(AddrInfo[], result) // after "
                                               "getAddrResult; the result is 0, or -1 when nothing was found",
                                               5),
        callBack<&MapTagView::onAddMarkResult>("onAddMarkResult -> function(MapMark[], result)", 6),
        callBack<&MapTagView::onGetGeoResult>("onGetGeoResult -> function(AddrInfo, result)", 7),
        callBack<&MapTagView::onAddGeoMarkResult>("onAddGeoMarkResult -> function(MapMark, result)", 8)};
}

std::vector<ScriptMethod> methodsAnd(std::vector<ScriptMethod> own) {
    own.insert(
        own.end(),
        {{"setCenter(longitude, latitude) -> boolean // map.setCenter('121.5', '31.2')", setCenter},
         {"setZoom(level) -> boolean // 3 to 18", setZoom},
         {"setMaptype(type) -> boolean // 'normal' or 'satellite'", setMaptype},
         {"getCurrentLongitude() -> text // where the device was when the map was seen last, "
          "'0.000000' before that is known: elsewhere use Gps",
          currentDegrees<&CLLocationCoordinate2D::longitude>},
         {"getCurrentLatitude() -> text", currentDegrees<&CLLocationCoordinate2D::latitude>},
         {"addMark(mapMark) -> boolean // moves the map there: var mark = new MapMark(); "
          "mark.longitude = '121.5'; mark.latitude = '31.2'; map.addMark(mark). A map without "
          "a center goes on to the user once he is found, unless setCenter is called",
          addMark},
         {"addMarks(mapMarks[]) -> boolean // moves the map to the last one, away from what the user looks "
          "at: renew marks only when they have changed. Each is a MapMark or null: else none is shown. "
          "Leave out what has no coordinates, or the map goes to 0, 0",
          addMarks},
         {"clearMark(id) -> boolean", clearMark},
         {"clearMarks() -> boolean", [](MapTagView& view) { return view.map().clearMarks(); }},
         {"getSelectedMark() -> MapMark or null", getSelectedMark},
         {"startRoute(markId) -> boolean // follows the tip-href of the mark, or without one shows "
          "the way: a <gaodemap> also in the browser, a <baidumap> only in Baidu's own app",
          startRoute},
         {"getAddrResult(words, city) // onGetAddrResult gets what was found. Where one of the two texts is "
          "empty this and the next three search nothing, and call no function",
          search<&MapTagView::getAddrResult>},
         {"addMarksByName(words, city) // onAddMarkResult gets what was found",
          search<&MapTagView::addMarksByName>},
         {"getGeoResult(address, city) // onGetGeoResult gets what was found",
          search<&MapTagView::getGeoResult>},
         {"addGeoMarkByName(address, city) // onAddGeoMarkResult gets what was found",
          search<&MapTagView::addGeoMarkByName>},
         {"clearLine(id) -> boolean // the id that addLine was given", clearShape<Line>},
         {"clearLines() -> true", clearShapes<Line>}});
    return own;
}

}  // namespace

const ScriptClass JSBaiduMapValue::baiduMapClass_{
    .name = "baidumap",
    .base = &JSElementValue::elementClass_,
    .properties = properties("baidumap"),
    .methods = methodsAnd({{"addLine(mapMarks[], id?, style?) -> boolean // moves the map there: "
                            "map.addLine([from, to], 'way', 'line-color:#ff0000'), without blanks. Where "
                            "there is a line with this id call clearLine before, or that one stays",
                            addShape<Line>},
                           {"addPolygon(mapMarks[], id?, style?) -> boolean // moves the map there: let a "
                            "button draw what has changed, or the user loses his place. Styles without "
                            "blanks: 'polygon-line-color:#ff0000'. It is filled only "
                            "with 'polygon-background-color:#ff0000;polygon-background-opacity:0.5'",
                            addShape<Polygon>},
                           {"clearPolygon(id) -> boolean", clearShape<Polygon>},
                           {"clearPolygons() -> true", clearShapes<Polygon>}}),
};

const ScriptClass JSGaodeMapValue::gaodeMapClass_{
    .name = "gaodemap",
    .base = &JSElementValue::elementClass_,
    .properties = properties("gaodemap"),
    .methods =
        methodsAnd({{"addLine(mapMarks[], id?, ignored?) -> boolean // moves the map there. Looks as the "
                     "map's style says: 'line-color:#ff0000;line-size:6'. Where there is a line with this id "
                     "call clearLine before, or that one stays. Its points are marks that can be seen",
                     addShape<Line>}}),
};
