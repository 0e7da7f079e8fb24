#include "html/view/maps/MapParentView.h"

#include "os/base/Logger.h"
#include "view/device/location/MapServices.h"

namespace {

/// Where a map starts that has neither a centre nor a mark, until the user is found.
constexpr CLLocationCoordinate2D Beijing{39.9073, 116.3913};

}  // namespace

MapParentView::MapParentView(const CGRect& frame, WeakRef<MapOwner> owner)
    : UIView(frame), mapView_(std::make_shared<MKMapView>(bounds())), owner_(owner) {
    mapView_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    mapView_->setDelegate(this);
    addSubview(mapView_);
}

void MapParentView::preAddMarks(const std::vector<MapMarkInfo>& markupMarks) {
    for (const MapMarkInfo& record : markupMarks) {
        if (record.hasCoordinates()) {
            keepMark(record);
        } else if (record.canBeLookedUp()) {
            addGeoMarkByNameWithoutCallBack(record);
        }
    }
    addMarks();
    mapView_->setCenterCoordinate(marks_.empty() ? Beijing : marks_.front()->coordinate, false);
}

void MapParentView::setMapType(bool isSatellite) {
    mapView_->setTileSource(MapServices::tiles(isSatellite));
}

// ---- The centre and the user

void MapParentView::setCenterWithUserPoint(const std::string& text) {
    const size_t comma = text.find(',');
    if (comma == std::string::npos || comma != text.rfind(',')) return;
    const auto center = MapMarkInfo::readCoordinate(text.substr(0, comma), text.substr(comma + 1));
    if (!center.isValid()) return setCenterWithCoordinate();
    isAutoLocate_ = false;
    centerOn(toWgs84(center));
}

void MapParentView::setCenterWithCoordinate() {
    isAutoLocate_ = true;
    goToUser();
}

void MapParentView::goToUser() {
    const auto user = mapView_->userLocation();
    if (!isAutoLocate_ || !user || isWaitingForMarks()) return;
    isAutoLocate_ = false;
    if (!setFixRegin()) centerOn(*user);
}

CLLocationCoordinate2D MapParentView::currentPosition() const {
    return mapView_->userLocation() ? fromWgs84(*mapView_->userLocation()) : CLLocationCoordinate2D();
}

void MapParentView::didFailToLocateUserWithError(CLError error) {
    KEST_LOG(LogInfo, "locate failed: %s", error == CLErrorDenied ? "denied" : "position unknown");
}

std::shared_ptr<MKAnnotation> MapParentView::nearestToUser(const MKAnnotations& annotations) const {
    return std::ranges::min(annotations, {}, [this](const auto& annotation) {
        return metresBetween(*mapView_->userLocation(), annotation->coordinate);
    });
}

void MapParentView::selectAtFirstLoad(const std::shared_ptr<MKAnnotation>& annotation) {
    if (std::exchange(isFirstLoad_, false)) mapView_->selectAnnotation(annotation);
}

// ---- Marks

CLLocationCoordinate2D MapParentView::placeOf(const MapMarkInfo& record) const {
    return record.isWgs84() ? record.coordinate() : toWgs84(record.coordinate());
}

void MapParentView::keepMark(const MapMarkInfo& record, const std::string& lineId, ShapeKind shapeKind) {
    const auto mark = std::make_shared<Mark>();
    mark->record = record;
    mark->lineId = lineId;
    mark->shapeKind = shapeKind;
    mark->coordinate = placeOf(record);
    mark->title = record.name;
    mark->subtitle = record.description;
    marks_.push_back(mark);
    waitingMarks_.push_back(mark);
}

void MapParentView::addMarkElement(const MapMarkInfo& record, const std::string& lineId,
                                   ShapeKind shapeKind) {
    if (!record.hasCoordinates() && record.canBeLookedUp()) return addGeoMarkByNameWithoutCallBack(record);
    keepMark(record, lineId, shapeKind);
    mapView_->setCenterCoordinate(marks_.back()->coordinate, true);
}

void MapParentView::addMarks() {
    for (const std::weak_ptr<Mark>& waiting : std::exchange(waitingMarks_, {})) {
        const auto mark = waiting.lock();
        if (!mark || !isShown(*mark)) continue;
        mark->image = imageAt(mark->record.icon);
        mark->buttonImage = imageAt(mark->record.tipIcon);
        mapView_->addAnnotation(mark);
    }
}

void MapParentView::addMark(const MapMarkInfo& record) {
    addMarkElement(record);
    addMarks();
}

std::shared_ptr<UIImage> MapParentView::imageAt(const std::string& path) {
    if (path.empty() || !owner_) return nullptr;
    std::shared_ptr<UIImage>& image = images_[path];
    if (!image) image = owner_->getImageWithPath(path);
    return image;
}

bool MapParentView::removeMarks(const std::function<bool(const Mark&)>& isMeant) {
    MKAnnotations going;
    std::erase_if(marks_, [&](const std::shared_ptr<Mark>& mark) {
        const bool goes = isMeant(*mark);
        if (goes) going.push_back(mark);
        return goes;
    });
    mapView_->removeAnnotations(going);
    return !going.empty();
}

bool MapParentView::clearMark(const std::string& id) {
    bool isFound = false;  // of several with one id only the first goes
    if (removeMarks([&](const Mark& mark) { return mark.record.id == id && !std::exchange(isFound, true); }))
        return true;
    const auto sought = std::ranges::find(soughtMarks_, id, [](const auto& record) { return record->id; });
    if (sought != soughtMarks_.end()) soughtMarks_.erase(sought);
    return false;
}

bool MapParentView::clearMarks() {
    images_.clear();
    ++timesCleared_;
    forgetSoughtMarks();
    return removeMarks([](const Mark&) { return true; });
}

std::optional<MapMarkInfo> MapParentView::getSelectedMark() const {
    const auto* mark = static_cast<const Mark*>(mapView_->selectedAnnotation().get());
    if (!mark) return std::nullopt;
    MapMarkInfo record = mark->record;
    record.setCoordinate(record.coordinate());
    return record;
}

MapParentView::Found MapParentView::foundAt(const Placemark& place) const {
    MapMarkInfo mark;
    mark.setCoordinate(fromWgs84(place.coordinate));
    mark.name = place.name;
    mark.description = place.formattedAddress;
    mark.city = place.locality;
    return {{mark.latitude, mark.longitude, place.name, place.formattedAddress, place.locality}, mark};
}

MapParentView::SearchDone MapParentView::placingOf(const MapMarkInfo& record) {
    const auto own = soughtMarks_.emplace_back(std::make_shared<MapMarkInfo>(record));
    return [this, sought = std::weak_ptr(own)](const std::vector<Found>& found) {
        const auto record = sought.lock();
        if (!record) return;
        std::erase(soughtMarks_, record);
        if (found.empty()) return;
        MapMarkInfo mark = found.front().mark;
        mark.id = record->id;
        mark.icon = record->icon;
        mark.tipIcon = record->tipIcon;
        mark.tipHref = record->tipHref;
        if (!record->description.empty()) mark.description = record->description;
        addMark(mark);
    };
}

std::function<void(std::function<void()>)> MapParentView::keepTurn() {
    const auto answer = answers_.emplace_back(std::make_shared<std::function<void()>>());
    return [this, answer](std::function<void()> tell) {
        if (!*answer) *answer = std::move(tell);
        const auto self = shared_from_this();  // the script may close the page
        while (!answers_.empty() && *answers_.front()) {
            const auto next = answers_.front();
            answers_.pop_front();
            (*next)();
        }
    };
}

// ---- Routes

void MapParentView::startRoute(const std::string& id) {
    const auto found = std::ranges::find(marks_, id, [](const auto& mark) { return mark->record.id; });
    if (found != marks_.end()) doNav(**found);
}

void MapParentView::calloutAccessoryControlTapped(MKAnnotation& annotation) {
    doNav(static_cast<Mark&>(annotation));
}

void MapParentView::doNav(const Mark& mark) {
    const std::string link = mark.record.tipHref;  // a copy: its script may remove the mark
    if (link.empty()) return navigateTo(mark);
    if (owner_) owner_->openHref(link);
}

// ---- Lines and polygons

void MapParentView::addShape(ShapeKind kind, const std::vector<MapMarkInfo>& points, const std::string& id,
                             const std::string& styleText) {
    if (shapes_.contains({kind, id})) return;
    MKOverlay overlay = shapeStyle_.withText(styleText).overlay(kind == ShapeKind::Polygon);
    for (const MapMarkInfo& point : points) {
        if (point.hasCoordinates()) overlay.coordinates.push_back(placeOf(point));
        addMarkElement(point, id, kind);
    }
    addMarks();
    shapes_[{kind, id}] = mapView_->addOverlay(overlay);
}

void MapParentView::clearShape(ShapeKind kind, const std::string& id) {
    if (const auto shape = shapes_.extract({kind, id})) mapView_->removeOverlay(shape.mapped());
    removeMarks([&id](const Mark& mark) { return mark.lineId == id; });
}

void MapParentView::clearShapes(ShapeKind kind) {
    std::erase_if(shapes_, [&](const auto& shape) {
        if (shape.first.first != kind) return false;
        mapView_->removeOverlay(shape.second);
        return true;
    });
    // A line and a polygon that a script gives no ids have the same one.
    removeMarks([kind](const Mark& mark) { return !mark.lineId.empty() && mark.shapeKind == kind; });
}
