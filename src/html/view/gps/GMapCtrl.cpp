#include "html/view/gps/GMapCtrl.h"

#include "conn/DeviceActions.h"
#include "event/Alerts.h"
#include "event/CallbackEvent.h"
#include "html/view/core/View.h"
#include "html/view/gps/EncodedPolyline.h"
#include "os/base/Numbers.h"
#include "os/base/Texts.h"
#include "os/global/ResMng.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UISegmentedControl.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"
#include "platform/graphics/UIImage.h"
#include "view/device/location/MapServices.h"

namespace {

constexpr CGFloat BarHeight = 40;
constexpr CGFloat RouteWidth = 3;
constexpr double RouteTimeOut = 15;  // seconds
// Degrees.
constexpr double SpanOfOnePoint = 0.03;
constexpr double LeastSpan = 0.01;

MKCoordinateRegion surroundingsOf(CLLocationCoordinate2D place) {
    return {place, 0.02, 0.05};
}

void sayNoRoute() {
    Utils::showAlertTexts(AlertPlain, "common.tip", "common.getrouteerror");
}

}  // namespace

GMapCtrl::GMapCtrl(const CGRect& frame, WeakRef<View> parent)
    : UIView(frame),
      parent_(parent),
      searchBar_(std::make_shared<UISearchBar>()),
      myLocation_(std::make_shared<UIButton>()),
      mapView_(std::make_shared<MKMapView>(CGRect())) {
    setClipsToBounds(true);
    setBackgroundColor(UIColor::whiteColor());
    searchBar_->setPlaceholder(NSLocalizedString("map.search"));
    searchBar_->setDelegate(this);
    myLocation_->setImage(UIImage::imageNamed("mylocation.png"));
    myLocation_->addTarget(
        this, [this](UIControl&) { tellParent("gps"); }, UIControlEventTouchUpInside);
    mapView_->setDelegate(this);
    mapView_->showUserLocation();
    addSubview(searchBar_);
    addSubview(myLocation_);
    addSubview(mapView_);
    layoutSubviews();
}

void GMapCtrl::layoutSubviews() {
    const CGSize size = bounds().size;
    searchBar_->setFrame({0, 0, std::max(0.0, size.width - BarHeight), BarHeight});
    myLocation_->setFrame({size.width - BarHeight - 4, 0, BarHeight, BarHeight});
    mapView_->setFrame({0, BarHeight, size.width, std::max(0.0, size.height - BarHeight)});
}

void GMapCtrl::tellParent(const std::string& text) {
    CallbackEvent event;
    event.texts[0] = newString(text);
    const auto self = shared_from_this();
    searchBar_->resignFirstResponder();
    if (parent_) parent_->handleEvent(event);
}

void GMapCtrl::changeMapType(const UIControl& sender) {
    if (const auto* choice = dynamic_cast<const UISegmentedControl*>(&sender))
        mapView_->setTileSource(MapServices::tiles(choice->selectedSegmentIndex() != 0));
}

// ---- Points

void GMapCtrl::showAllLocation(MKAnnotations points, bool fitsRegion) {
    mapView_->removeAnnotations(std::exchange(points_, std::move(points)));
    std::vector<CLLocationCoordinate2D> places;
    for (const auto& point : points_) {
        writeDistance(*point, points_.size() == 1 ? 2 : 3);
        mapView_->addAnnotation(point);
        places.push_back(point->coordinate);
    }
    if (places.empty() || (!fitsRegion && places.size() > 1)) return;
    auto region = MKCoordinateRegion::around(places);
    const double least = places.size() == 1 ? SpanOfOnePoint : LeastSpan;
    region.latitudeDelta = std::max(region.latitudeDelta, least);
    region.longitudeDelta = std::max(region.longitudeDelta, least);
    mapView_->setRegion(region, false);
}

/// Until the user is found the point keeps its description.
void GMapCtrl::writeDistance(MKAnnotation& point, int decimals) const {
    if (!mapView_->userLocation()) return;
    const std::string kilometres =
        fixedDecimals(metresBetween(userPlace(), point.coordinate) / 1000, decimals);
    point.subtitle = NSString::format(NSLocalizedString("map.distance"), {kilometres});
}

void GMapCtrl::setGmapCenter(CLLocationCoordinate2D place, const std::string& title) {
    if (!place.isValid()) return;
    if (!centerPoint_) {
        centerPoint_ = std::make_shared<DisplayMap>();
        centerPoint_->title = title;
        points_.push_back(centerPoint_);
    }
    mapView_->removeAnnotations({centerPoint_});
    centerPoint_->coordinate = place;
    writeDistance(*centerPoint_, 3);
    mapView_->addAnnotation(centerPoint_);
    mapView_->setRegion(surroundingsOf(place), true);
    mapView_->selectAnnotation(centerPoint_);
}

// ---- The user

void GMapCtrl::showMyLocation() {
    if (!mapView_->userLocation()) return Utils::showToast(ResMng::getResVal("common.gpserror"), 2);
    mapView_->setRegion(surroundingsOf(userPlace()), true);
}

bool GMapCtrl::mapViewMayLocateUser() {
    return parent_ && Utils::isDeviceAccessDo(AccessPosition, parent_->getAppId());
}

void GMapCtrl::didUpdateUserLocation(CLLocationCoordinate2D) {
    showMyLocation();
    showAllLocation(points_, false);
    if (centerPoint_) setGmapCenter(centerPoint_->coordinate, centerPoint_->title);
    if (!routes_->destinations.empty()) showRoutesTo(std::exchange(routes_->destinations, {}));
}

void GMapCtrl::didFailToLocateUserWithError(CLError) {
    static bool hasTips = false;
    if (!std::exchange(hasTips, true)) Utils::showAlertTexts(AlertPlain, "common.tip", "common.gpserror");
}

// ---- Routes

void GMapCtrl::calloutAccessoryControlTapped(MKAnnotation& annotation) {
    if (const ScriptObject callback = static_cast<DisplayMap&>(annotation).callback) {
        callback.call();
    } else if (!mapView_->userLocation()) {
        sayNoRoute();
    } else if (useSystemcontrol) {
        MapServices::openDirectionsPage(userPlace(), annotation.coordinate);
    } else {
        showRoutesTo({annotation.coordinate});
    }
}

void GMapCtrl::showRoutesTo(const std::vector<CLLocationCoordinate2D>& destinations) {
    for (const ShapeLayer::Id line : routes_->lines) mapView_->removeOverlay(line);
    routes_ = std::make_unique<Routes>();  // answers that are still to come go with the old one
    routeRequests_.cancelAllOperations();
    if (!mapView_->userLocation()) {
        routes_->destinations = destinations;
        return;
    }
    routes_->awaited = destinations.size();
    for (const CLLocationCoordinate2D& destination : destinations)
        calculateRoutesFrom(userPlace(), destination);
}

void GMapCtrl::calculateRoutesFrom(CLLocationCoordinate2D start, CLLocationCoordinate2D end) {
    const std::string address = MapServices::routeAddress(start, end);
    const auto url = NSURL::URLWithString(address);
    if (address.empty() || !url) return takeRoute({});
    const auto request = HttpRequest::requestWithURL(*url);
    request->setTimeOutSeconds(RouteTimeOut);
    request->setUseCookies(false);
    request->setCompletion(routes_.get(),
                           [this](HttpRequest& answer) { takeRoute(routeInPage(answer.responseBody())); });
    routeRequests_.addRequest(request);
}

void GMapCtrl::takeRoute(const std::vector<CLLocationCoordinate2D>& route) {
    routes_->hasFailed |= route.empty();
    routes_->points.insert(routes_->points.end(), route.begin(), route.end());
    routes_->lines.push_back(mapView_->addOverlay(
        {.coordinates = route, .strokeColor = UIColor::blueColor(), .lineWidth = RouteWidth}));
    if (--routes_->awaited > 0) return;
    if (!routes_->points.empty()) mapView_->setRegion(MKCoordinateRegion::around(routes_->points), true);
    if (routes_->hasFailed) sayNoRoute();
}
