#include "html/view/maps/baiduMapSysView.h"

#include "event/Alerts.h"
#include "platform/device/UIApplication.h"
#include "platform/map/Bd09.h"
#include "view/device/location/MapServices.h"

namespace {

constexpr int PlacesOnAPage = 10;
constexpr double GeocodingTime = 5;      // seconds
constexpr double PauseInQueue = 0.2;     // seconds
constexpr double RoomForCallout = 0.09;  // degrees of latitude

std::string question(const std::string& words, const std::string& city) {
    return words + ", " + city;
}

}  // namespace

CLLocationCoordinate2D baiduMapSysView::toWgs84(CLLocationCoordinate2D place) const {
    return Bd09::toWgs84(place);
}

CLLocationCoordinate2D baiduMapSysView::fromWgs84(CLLocationCoordinate2D place) const {
    return Bd09::fromWgs84(place);
}

void baiduMapSysView::setZoom(int zoom) {
    mapView_->setZoomLevel(zoom - 1.0, true);  // its level 18 shows a metre as a point, as the tiles' 17 does
}

bool baiduMapSysView::setFixRegin() {
    const MKAnnotations shown = mapView_->annotations();
    if (shown.empty()) return false;
    const auto user = mapView_->userLocation();
    if (!user) {
        std::vector<CLLocationCoordinate2D> places;
        for (const auto& annotation : shown) places.push_back(annotation->coordinate);
        mapView_->setRegion(MKCoordinateRegion::around(places), true);
        return true;
    }
    const auto nearest = nearestToUser(shown);
    const double distance = metresBetween(*user, nearest->coordinate);
    auto region = MKCoordinateRegion::withDistance(*user, distance);
    region.latitudeDelta += nearest->coordinate.latitude > user->latitude ? RoomForCallout : -RoomForCallout;
    // Nothing may be left of it: as wide on either side as the mark is away.
    if (region.latitudeDelta <= 0) region = MKCoordinateRegion::withDistance(*user, 2 * distance);
    mapView_->setRegion(region, true);
    selectAtFirstLoad(nearest);
    return true;
}

void baiduMapSysView::navigateTo(const Mark& mark) {
    const auto url =
        NSURL::URLWithString("baidumap://map/direction?origin=" + currentPosition().text() +
                             "&destination=" + fromWgs84(mark.coordinate).text() + "&mode=driving");
    if (!url || !UIApplication::sharedApplication().openURL(*url))
        Utils::showAlertTexts(AlertPlain, "common.tip", "common.baimaptips");
}

// ---- Searches

void baiduMapSysView::search(Search kind, const std::string& words, const std::string& city,
                             SearchDone done) {
    if (kind == Search::Address) return enqueue({words, city, std::move(done), false});
    const auto inTurn = keepTurn();
    const auto tell = [done, inTurn](const std::vector<Found>& found) {
        inTurn([done, found] { done(found); });
    };
    if (kind == Search::AddressMark) return geocode({words, city, tell, true}, [inTurn] { inTurn([] {}); });
    MapServices::geocoder().search(question(words, city), PlacesOnAPage, this,
                                   [this, tell](const Placemarks& places) {
                                       std::vector<Found> found;
                                       for (const Placemark& place : places) found.push_back(foundAt(place));
                                       tell(found);
                                   });
}

void baiduMapSysView::addGeoMarkByNameWithoutCallBack(const MapMarkInfo& record) {
    enqueue({record.name, record.city, placingOf(record), true});
}

void baiduMapSysView::forgetSoughtMarks() {
    MapParentView::forgetSoughtMarks();
    if (geoMarkArray_.empty()) return;
    const auto isForMark = [](const Geocoding& one) { return one.timesOut; };
    geoMarkArray_.erase(std::remove_if(geoMarkArray_.begin() + 1, geoMarkArray_.end(), isForMark),
                        geoMarkArray_.end());
}

void baiduMapSysView::geocode(const Geocoding& geocoding, std::function<void()> ended) {
    const auto isOver = std::make_shared<bool>(false);
    if (geocoding.timesOut) {
        RunLoop::main().callAfter(GeocodingTime, this, [isOver, ended] {
            if (!std::exchange(*isOver, true)) ended();
        });
    }
    const auto answer = [=, this](const Placemarks& places) {
        if (std::exchange(*isOver, true)) return;
        std::vector<Found> found;
        if (!places.empty()) {
            Found& first = found.emplace_back(foundAt(places.front()));
            first.mark.name = first.address.name = first.address.address;
            first.mark.city = first.address.city = geocoding.city;
            first.mark.description.clear();
        }
        const auto self = shared_from_this();  // the script may close the page
        geocoding.done(found);
        ended();
    };
    MapServices::geocoder().search(question(geocoding.name, geocoding.city), 1, this, answer);
}

void baiduMapSysView::enqueue(Geocoding geocoding) {
    geoMarkArray_.push_back(std::move(geocoding));
    if (geoMarkArray_.size() == 1) baiduGeocode();
}

void baiduMapSysView::baiduGeocode() {
    geocode(geoMarkArray_.front(),
            [this] { RunLoop::main().callAfter(PauseInQueue, this, [this] { searchHasDone(); }); });
}

void baiduMapSysView::searchHasDone() {
    geoMarkArray_.pop_front();
    if (!geoMarkArray_.empty()) return baiduGeocode();
    if (!setFixRegin()) goToUser();
}
