#include "html/view/maps/gaodeMapSysView.h"

#include <cmath>

#include "os/utils/Text.h"
#include "view/device/location/MapServices.h"

namespace {

constexpr int MostPlaces = 10;

bool hasMapApp() {
    return Utils::isCurrentVersionValid(6);
}

}  // namespace

void gaodeMapSysView::setZoomLevel(int zoom) {
    zoomLevel_ = zoom + 1;
    showAtZoom(zoomLevel_);
}

void gaodeMapSysView::setZoom(int zoom) {
    zoomLevel_ = zoom + 1;
    showAtZoom(zoom);
}

/// At its level 20 the world is 2 to the 29th points wide, as at the tiles' 21.
void gaodeMapSysView::showAtZoom(int zoom) {
    mapView_->setZoomLevel(zoom + 1.0, true);
}

void gaodeMapSysView::centerOn(CLLocationCoordinate2D wgs84) {
    showAtZoom(zoomLevel_);
    mapView_->setCenterCoordinate(wgs84, true);
}

bool gaodeMapSysView::setFixRegin() {
    const auto user = mapView_->userLocation();
    if (marks_.empty() || !user || std::abs(user->latitude) < 1) return false;
    const auto nearest = nearestToUser({marks_.begin(), marks_.end()});
    auto region = MKCoordinateRegion::withDistance(*user, 2 * metresBetween(*user, nearest->coordinate));
    const double margin = hasMapApp() ? 0.02 : 0.01;  // degrees
    region.latitudeDelta += margin;
    region.longitudeDelta += margin;
    mapView_->setRegion(region, true);
    selectAtFirstLoad(nearest);
    return true;
}

void gaodeMapSysView::navigateTo(const Mark& mark) {
    if (hasMapApp())
        return MapServices::openNavigation(mapView_->userLocation(), mark.coordinate, mark.title);
    MapServices::openDirectionsPage(currentPosition(), mark.coordinate);
}

void gaodeMapSysView::addShape(ShapeKind kind, const std::vector<MapMarkInfo>& points, const std::string& id,
                               const std::string&) {
    if (shapeStyle_.lineSize != 0) MapParentView::addShape(kind, points, id, "");
}

void gaodeMapSysView::search(Search, const std::string& words, const std::string& city, SearchDone done) {
    const auto inTurn = keepTurn();
    // Services take "YorkHarbour" for one word.
    MapServices::geocoder().search(
        city + " " + words, MostPlaces, this, [this, done, inTurn](const Placemarks& places) {
            std::vector<Found> found;
            for (const Placemark& place : places)
                found.emplace_back(foundAt(place)).mark.name = place.formattedAddress;
            inTurn([done, found] { done(found); });
        });
}

void gaodeMapSysView::addGeoMarkByNameWithoutCallBack(const MapMarkInfo& record) {
    search(Search::AddressMark, record.name, record.city, placingOf(record));
}
