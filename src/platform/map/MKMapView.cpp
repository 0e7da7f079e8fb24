#include "platform/map/MKMapView.h"

#include <cmath>

#include "platform/controls/ControlColors.h"
#include "platform/graphics/CGContext.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/map/MapCallout.h"
#include "platform/views/Display.h"

namespace {

constexpr double GlideTime = 0.3;  // seconds
constexpr double FrameTime = 1.0 / 60;
constexpr double LongestGlide = 3;  // in sizes of the view and in levels; what goes further jumps
constexpr CGFloat RoomForPins = 72;
constexpr CGFloat CalloutMargin = 8;
constexpr CGFloat WidestCallout = 320;
constexpr int DeepestFit = 17;  // a region without a size still shows its streets

/// The level at which a share of the world is so many points long.
double zoomToFit(double share, CGFloat length) {
    const CGFloat room = std::max(length - RoomForPins, length / 2);
    return share > 0 ? std::log2(room / (share * MapTile::Side)) : DeepestFit;
}

/// How far a stretch must move to lie between 0 and the length; its start comes first.
CGFloat shiftInto(CGFloat start, CGFloat end, CGFloat length) {
    return std::max(-start, std::min(0.0, length - end));
}

}  // namespace

MKMapView::MKMapView(const CGRect& frame) : UIControl(frame) {
    setClipsToBounds(true);
    setMultipleTouchEnabled(true);
    setTileSource({});
    goal_.size = shown_.size = frame.size;
    locationManager_.setDelegate(this);
    const auto follow = [this](const NSNotification& notice) {
        isInBackground_ = notice.name == UIApplicationDidEnterBackgroundNotification;
        updateLocating();
    };
    NSNotificationCenter& notices = NSNotificationCenter::defaultCenter();
    notices.addObserver(this, UIApplicationDidEnterBackgroundNotification, follow);
    notices.addObserver(this, UIApplicationWillEnterForegroundNotification, follow);
}

void MKMapView::setTileSource(const TileSource& source) {
    if (tiles_ && tiles_->source().address == source.address) return;
    tiles_ = std::make_unique<TileLayer>(source, [this] { setNeedsDisplay(); });
    setNeedsDisplay();
}

// ---- What is seen

void MKMapView::setFrame(const CGRect& frame) {
    UIControl::setFrame(frame);
    if (std::exchange(goal_.size, frame.size) == frame.size) return;
    unfitted_ ? setRegion(MKCoordinateRegion(*unfitted_), false) : moveTo(goal_, 0);
}

void MKMapView::setCenterCoordinate(CLLocationCoordinate2D center, bool animated) {
    moveTo({MKMapPointForCoordinate(center), goal_.zoom, goal_.size}, animated ? GlideTime : 0);
}

void MKMapView::setZoomLevel(double zoom, bool animated) {
    moveTo({goal_.center, zoom, goal_.size}, animated ? GlideTime : 0);
}

void MKMapView::setRegion(const MKCoordinateRegion& region, bool animated) {
    if (goal_.size.width <= 0 || goal_.size.height <= 0) {
        setCenterCoordinate(region.center, false);
        unfitted_ = region;
        return;
    }
    const double north = MKMapPointForCoordinate({region.center.latitude + region.latitudeDelta / 2, 0}).y;
    const double south = MKMapPointForCoordinate({region.center.latitude - region.latitudeDelta / 2, 0}).y;
    const double zoom = std::min({zoomToFit(region.longitudeDelta / 360, goal_.size.width),
                                  zoomToFit(south - north, goal_.size.height), double(DeepestFit)});
    moveTo({MKMapPointForCoordinate(region.center), std::floor(zoom), goal_.size}, animated ? GlideTime : 0);
}

CGPoint MKMapView::convertCoordinate(CLLocationCoordinate2D coordinate) const {
    return goal_.pointOf(MKMapPointForCoordinate(coordinate));
}

void MKMapView::moveTo(MapCamera goal, double duration) {
    goal.zoom = goal.zoom > LeastZoom ? std::min<double>(goal.zoom, MostZoom) : LeastZoom;
    goal.center = {goal.center.x - std::floor(goal.center.x), std::clamp(goal.center.y, 0.0, 1.0)};
    goal_ = goal;
    unfitted_.reset();

    const CGPoint end = shown_.pointOf(goal.center);
    const bool isNear =
        std::hypot(end.x, end.y) < LongestGlide * std::hypot(goal.size.width, goal.size.height) &&
        std::abs(goal.zoom - shown_.zoom) <= LongestGlide;
    if (duration > 0 && isNear && hasBeenDrawn_ && window()) {
        glide_ = Glide{shown_, RunLoop::main().now(), duration};
        return requestFrame();
    }
    glide_.reset();
    shown_ = goal_;
    showFrame();
}

void MKMapView::requestFrame() {
    if (std::exchange(isFrameRequested_, true)) return;
    RunLoop::main().callAfter(FrameTime, this, [this] {
        isFrameRequested_ = false;
        showFrame();
    });
}

void MKMapView::showFrame() {
    const double time = glide_ ? (RunLoop::main().now() - glide_->startTime) / glide_->duration : 1;
    if (time < 1) {
        const MapCamera& from = glide_->from;
        const double eased = 1 - std::pow(1 - time, 3);
        shown_.zoom = std::lerp(from.zoom, goal_.zoom, eased);
        // In step with the scale, so that the place that is zoomed into stands still.
        const double way = from.zoom == goal_.zoom
                               ? eased
                               : (1 - from.side() / shown_.side()) / (1 - from.side() / goal_.side());
        const double goalX = goal_.center.x - std::round(goal_.center.x - from.center.x);
        shown_.center = {std::lerp(from.center.x, goalX, way), std::lerp(from.center.y, goal_.center.y, way)};
        requestFrame();
    } else {
        glide_.reset();
        shown_ = goal_;
    }
    if (callout_) callout_->setFrame(calloutFrame(shown_));
    setNeedsDisplay();
}

// ---- Drawing

void MKMapView::drawRect(const CGRect&, CGContext& context) {
    hasBeenDrawn_ = true;
    const CGFloat scale = Display::main().pixelScale();
    context.saveGState();
    context.clipToRect(bounds());
    const bool showsTiles = tiles_->draw(context, shown_);
    shapes_.draw(context, shown_, scale);
    if (userLocation_) drawUser(context);
    if (pins_.draw(context, shown_, scale, selected_.get())) requestFrame();
    if (showsTiles) drawAttribution(context);
    context.restoreGState();
}

void MKMapView::drawUser(CGContext& context) const {
    const CGRect spot(shown_.pointOf(MKMapPointForCoordinate(*userLocation_)), {});
    if (!spot.inset(-20, -20).intersects(bounds())) return;
    const auto disc = [&](CGFloat radius, const UIColor& color) {
        context.setFillColor(color);
        context.fillPath(CGPath::withEllipse(spot.inset(-radius, -radius)));
    };
    disc(18, ControlColors::tint().colorWithAlphaComponent(0.18));
    disc(9, UIColor::whiteColor());
    disc(6.5, ControlColors::tint());
}

void MKMapView::drawAttribution(CGContext& context) const {
    const std::string& text = tiles_->source().attribution;
    if (text.empty()) return;
    const UIFont font = UIFont::systemFontOfSize(10);
    const CGSize size{std::ceil(font.widthOfText(text)) + 8, font.lineHeight() + 2};
    const CGRect label({bounds().right() - size.width, bounds().bottom() - size.height}, size);
    context.setFillColor(UIColor::colorWithWhite(1, 0.75));
    context.fillRect(label);
    context.setFillColor(ControlColors::caption());
    context.drawText(text, label.offset(4, 1).origin, font);
}

// ---- What lies on it

void MKMapView::addAnnotation(const std::shared_ptr<MKAnnotation>& annotation) {
    constexpr double LongAgo = -1e9;
    pins_.add(annotation, hasBeenDrawn_ ? RunLoop::main().now() : LongAgo);
    setNeedsDisplay();
}

void MKMapView::removeAnnotations(const MKAnnotations& annotations) {
    if (std::ranges::find(annotations, selected_) != annotations.end()) selectAnnotation(nullptr);
    pins_.remove(annotations);
    setNeedsDisplay();
}

void MKMapView::selectAnnotation(const std::shared_ptr<MKAnnotation>& annotation) {
    if (callout_) std::exchange(callout_, nullptr)->removeFromSuperview();
    selected_ = annotation;
    setNeedsDisplay();
    if (!selected_ || selected_->title.empty()) return;

    callout_ = std::make_shared<MapCallout>(*selected_,
                                            std::min(WidestCallout, bounds().size.width - 2 * CalloutMargin));
    const auto tell = [this](UIControl&) {
        // The delegate may remove the annotation, or the map.
        const auto self = shared_from_this();
        if (const auto tapped = selected_; tapped && delegate_)
            delegate_->calloutAccessoryControlTapped(*tapped);
    };
    callout_->addTarget(this, tell, UIControlEventTouchUpInside);
    callout_->setFrame(calloutFrame(shown_));
    addSubview(callout_);
    bringCalloutIntoView();
}

CGRect MKMapView::calloutFrame(const MapCamera& camera) const {
    const CGRect pin = PinLayer::frameOf(*selected_, camera);
    return callout_->frameAbove({pin.center().x, pin.origin.y});
}

void MKMapView::bringCalloutIntoView() {
    const CGRect both = calloutFrame(goal_)
                            .united(PinLayer::frameOf(*selected_, goal_))
                            .inset(-CalloutMargin, -CalloutMargin);
    const CGPoint shift{shiftInto(both.origin.x, both.right(), goal_.size.width),
                        shiftInto(both.origin.y, both.bottom(), goal_.size.height)};
    if (shift == CGPoint()) return;
    MapCamera moved = goal_;
    moved.put(goal_.placeAt({}), shift);
    moveTo(moved, GlideTime);
}

ShapeLayer::Id MKMapView::addOverlay(const MKOverlay& overlay) {
    setNeedsDisplay();
    return shapes_.add(overlay);
}

void MKMapView::removeOverlay(ShapeLayer::Id overlay) {
    setNeedsDisplay();
    shapes_.remove(overlay);
}

// ---- The user

void MKMapView::showUserLocation() {
    if (locating_ != Locating::Unwanted) return;
    locating_ = Locating::Asking;
    RunLoop::main().callAfter(0, this, [this] { askForUserLocation(); });
}

/// The user is only asked for what there is: a service that is switched on later says so by a position.
void MKMapView::askForUserLocation() {
    const auto self = shared_from_this();
    const bool isOn = CLLocationManager::locationServicesEnabled();
    locationManager_.stopUpdatingLocation();
    locationManager_.setAuthorized(!isOn || (delegate_ && delegate_->mapViewMayLocateUser()));
    locating_ = isOn ? Locating::Settled : Locating::AwaitsService;
    updateLocating();
}

void MKMapView::updateLocating() {
    if (locating_ >= Locating::AwaitsService && window() && !isInBackground_) {
        locationManager_.startUpdatingLocation();
    } else {
        locationManager_.stopUpdatingLocation();
    }
}

void MKMapView::didUpdateToLocation(const CLLocation& location) {
    if (locating_ == Locating::AwaitsService) return askForUserLocation();
    if (std::exchange(userLocation_, location.coordinate) == location.coordinate) return;
    setNeedsDisplay();
    if (delegate_) delegate_->didUpdateUserLocation(location.coordinate);
}

void MKMapView::didFailWithError(CLError error) {
    if (delegate_) delegate_->didFailToLocateUserWithError(error);
}
