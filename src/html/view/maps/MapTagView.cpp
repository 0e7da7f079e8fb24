#include "html/view/maps/MapTagView.h"

#include "conn/DeviceActions.h"
#include "html/HtmlPage.h"
#include "html/js/controls/maps/JSMapRecords.h"
#include "html/js/engine/JScript.h"
#include "markup/Element.h"
#include "os/base/Texts.h"
#include "os/image/ImageExt.h"

using Search = MapParentView::Search;

namespace {

constexpr int LeastZoom = 3;
constexpr int UsualZoom = 15;

}  // namespace

MapTagView::MapTagView(Element* of, Kind kind) : View(of), kind_(kind) {
    wndStyle |= WndStyleFocusable;
    parseBaseAttribute();
    setMapTypeS(getAttribute(AttrMaptype));
    center_ = getAttribute(AttrCenter)->str();
    zoom_ = getAttribute(AttrZoom)->parseToInt(UsualZoom);
    if (zoom_ < LeastZoom || zoom_ > kind.mostZoom) zoom_ = UsualZoom;
    parseMarkAttribue();
}

void MapTagView::parseMarkAttribue() {
    for (int i = 0; i < element->getElementCount(); ++i) {
        const AttributeSet& written = *element->getElement(i)->getAttributes();
        const auto text = [&written](int attribute) {
            return written.getAttribute_Str(attribute, "")->str();
        };
        markArray_.push_back({.id = text(AttrId),
                              .longitude = text(AttrLongitude),
                              .latitude = text(AttrLatitude),
                              .name = text(AttrName),
                              .city = text(AttrCity),
                              .description = text(AttrDescription),
                              .icon = text(AttrIcon),
                              .tipIcon = text(AttrTipIcon),
                              .tipHref = text(AttrTipHref),
                              .coorType = kind_.knowsCoorType ? text(AttrCoortype) : ""});
    }
}

// ---- In the page

SizeExt MapTagView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const JRef<View*> container = getIsCurrentViewInBodyOrLeftOrRightContainer();
    // Not the container's own width: that may be more than the blocks between leave.
    const int width = styleWidth > SizeNotSet ? styleWidth : container ? availableWidth : 0;
    const int wholeHeight = container ? container->rect.height - marginTop - marginBottom : 0;
    const int height = styleHeight > SizeNotSet ? styleHeight : wholeHeight;
    rect.width = !isDisplayed() ? 0 : width == SizeFillRest ? width : std::max(0, width);
    rect.height = !isDisplayed() ? 0 : std::max(0, height);
    return {rect.width, rect.height};
}

void MapTagView::createSysView() {
    if (!hasBeenShown_ && (!isDisplayed() || isHidden())) return;
    map().setShapeStyle(ShapeStyle::ofView(style));
    sysView = map_;
    View::createSysView();
    if (std::exchange(hasBeenShown_, true)) return;
    map_->mapView().showUserLocation();
    // No script may run in the middle of a layout.
    RunLoop::main().callAfter(0, this, [this] { onload(); });
}

MapParentView& MapTagView::map() {
    if (map_) return *map_;
    map_ = makeMap(rect.GetCGRect());
    map_->setShapeStyle(ShapeStyle::ofView(style));
    map_->setMapType(isSatellite_);
    map_->preAddMarks(std::exchange(markArray_, {}));
    map_->setZoomLevel(zoom_);
    center_.empty() ? map_->setCenterWithCoordinate() : map_->setCenterWithUserPoint(center_);
    return *map_;
}

void MapTagView::onload() {
    const JRef<HtmlPage*> page = getPage();
    const JRef<String*> handler = getAttribute(AttrOnload);
    if (const JRef<JScript*> script = page ? page->script : nullptr; script && !isEmpty(handler))
        script->callFunction(handler);
}

// ---- For scripts

void MapTagView::setCenter(const std::string& longitude, const std::string& latitude) {
    center_ = longitude + "," + latitude;
    if (map_) map_->setCenterWithUserPoint(center_);
}

void MapTagView::setZoom(int zoom) {
    zoom_ = zoom;
    if (map_) map_->setZoom(zoom);
}

void MapTagView::setMapTypeS(const JRef<String*>& name) {
    isSatellite_ = name->equalsIgnoreCase("satellite");
    if (map_) map_->setMapType(isSatellite_);
}

void MapTagView::search(Search kind, const std::string& words, const std::string& city,
                        ScriptObject MapTagView::*function, ScriptValue (MapTagView::*take)(const Results&)) {
    const int cleared = map().timesCleared();
    map().search(kind, words, city, [=, weak = WeakRef<MapTagView>(this)](const Results& found) {
        const JRef<MapTagView*> view = weak.get();
        if (view) view->isClearedSince_ = view->map().timesCleared() != cleared;
        if (const ScriptObject callBack = view ? view.get()->*function : ScriptObject())
            callBack.call({(view.get()->*take)(found), found.empty() ? -1 : 0});
    });
}

void MapTagView::getAddrResult(const std::string& keyword, const std::string& city) {
    search(Search::Places, keyword, city, &MapTagView::onGetAddrResult, &MapTagView::onGetAddrResultFun);
}

ScriptValue MapTagView::onGetAddrResultFun(const Results& found) {
    ScriptValue::List addresses;
    for (const auto& place : found) addresses.push_back(AddrInfo::of(place.address));
    return addresses;
}

void MapTagView::addMarksByName(const std::string& keyword, const std::string& city) {
    search(Search::Places, keyword, city, &MapTagView::onAddMarkResult, &MapTagView::onAddrMarkResultFun);
}

ScriptValue MapTagView::onAddrMarkResultFun(const Results& found) {
    ScriptValue::List marks;
    for (const auto& place : found) {
        marks.push_back(MapMark::of(place.mark));
        if (!isClearedSince_) map_->addMark(place.mark);
    }
    if (!found.empty() && !isClearedSince_) map_->setFixRegin();
    return marks;
}

void MapTagView::getGeoResult(const std::string& address, const std::string& city) {
    search(Search::Address, address, city, &MapTagView::onGetGeoResult, &MapTagView::onGetGeoResultFun);
}

ScriptValue MapTagView::onGetGeoResultFun(const Results& found) {
    return AddrInfo::of(found.empty() ? AddrInfoValue() : found.front().address);
}

void MapTagView::addGeoMarkByName(const std::string& address, const std::string& city) {
    search(Search::AddressMark, address, city, &MapTagView::onAddGeoMarkResult,
           &MapTagView::onAddGeoMarkByNameFun);
}

ScriptValue MapTagView::onAddGeoMarkByNameFun(const Results& found) {
    if (found.empty()) return MapMark::of({});
    if (!isClearedSince_) {
        map_->addMark(found.front().mark);
        map_->setFixRegin();
    }
    return MapMark::of(found.front().mark);
}

// ---- For the map

void MapTagView::openHref(const std::string& link) {
    const JRef<HtmlPage*> keptPage = getPage();
    const JRef<View*> kept = this;
    openLink(newString(link), newString("_blank"));
}

std::shared_ptr<UIImage> MapTagView::getImageWithPath(const std::string& path) {
    JRef<ImageExt*> image;
    setImageWithImageNameAndDefaultImage(newString(path), image, nullptr);
    return image ? image->getImage() : nullptr;
}

bool MapTagView::mayLocateUser() {
    return Utils::isDeviceAccessDo(AccessPosition, getAppId());
}
