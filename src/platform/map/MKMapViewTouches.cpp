// What fingers and the wheel do to a map.
#include <cmath>

#include "platform/map/MKMapView.h"

namespace {

constexpr CGFloat TapSlack = 6;  // a finger that goes further pans
// Seconds.
constexpr double ZoomTime = 0.25;
constexpr double NotchLevels = 0.5;  // of the wheel; a whole level doubles the scale
constexpr double RunTime = 0.6;      // of a map that was flung
constexpr double LongestPause = 0.08;
constexpr double ShortestMove = 0.008;
constexpr CGFloat HighestSpeed = 3000;

using Fingers = std::map<const UITouch*, CGPoint>;

CGPoint middleOf(const Fingers& fingers) {
    const CGPoint a = fingers.begin()->second, b = fingers.rbegin()->second;
    return {(a.x + b.x) / 2, (a.y + b.y) / 2};
}

CGFloat distance(CGPoint a, CGPoint b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

CGFloat spreadOf(const Fingers& fingers) {
    return std::max(1.0, distance(fingers.begin()->second, fingers.rbegin()->second));
}

}  // namespace

void MKMapView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    const UITouch& touch = *touches.front();
    if (gesture_.fingers.empty()) gesture_ = {};
    gesture_.fingers[&touch] = touch.locationInView(this);
    gesture_.middle = middleOf(gesture_.fingers);
    gesture_.isTap = gesture_.isTap && gesture_.fingers.size() == 1;
    if (glide_ && shown_.zoom == goal_.zoom) moveTo(shown_, 0);  // the finger catches a map that runs
    if (delegate_) delegate_->mapViewWasTouched();
}

void MKMapView::touchesMoved(const UITouchSet& touches, UIEvent&) {
    const UITouch& touch = *touches.front();
    const CGPoint point = touch.locationInView(this);
    const auto finger = gesture_.fingers.find(&touch);
    if (finger == gesture_.fingers.end() || (gesture_.isTap && distance(finger->second, point) < TapSlack))
        return;
    gesture_.isTap = false;

    const CGFloat spread = spreadOf(gesture_.fingers);
    finger->second = point;
    const CGPoint to = middleOf(gesture_.fingers);
    const CGPoint from = std::exchange(gesture_.middle, to);
    MapCamera moved = goal_;
    moved.zoom =
        std::clamp<double>(goal_.zoom + std::log2(spreadOf(gesture_.fingers) / spread), LeastZoom, MostZoom);
    moved.put(goal_.placeAt(from), to);
    moveTo(moved, 0);

    // Half of it is the speed so far, which evens out steps that come in bursts.
    const double time =
        std::max(ShortestMove, touch.timestamp() - std::exchange(gesture_.lastMove, touch.timestamp()));
    const auto evened = [time](CGFloat speed, CGFloat step) {
        return std::clamp((speed + step / time) / 2, -HighestSpeed, HighestSpeed);
    };
    gesture_.velocity = {evened(gesture_.velocity.x, to.x - from.x),
                         evened(gesture_.velocity.y, to.y - from.y)};
}

void MKMapView::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    const UITouch& touch = *touches.front();
    const bool isAlone = gesture_.fingers.size() == 1 && gesture_.fingers.contains(&touch);
    touchesCancelled(touches, event);
    if (!isAlone) return;
    if (gesture_.isTap) return tapped(touch.locationInView(this), touch.tapCount());
    if (glide_ || touch.timestamp() - gesture_.lastMove > LongestPause) return;
    // A glide starts at three times its mean speed.
    MapCamera flung = goal_;
    flung.put(goal_.placeAt({}), {gesture_.velocity.x * RunTime / 3, gesture_.velocity.y * RunTime / 3});
    moveTo(flung, RunTime);
}

void MKMapView::touchesCancelled(const UITouchSet& touches, UIEvent&) {
    const bool hasPinched = gesture_.fingers.size() > 1;
    gesture_.fingers.erase(touches.front().get());
    // Between two levels tiles are blurred. The wheel may have left it there.
    if (hasPinched && goal_.zoom != std::round(goal_.zoom))
        zoomAbout(gesture_.middle, std::round(goal_.zoom));
    if (!gesture_.fingers.empty()) gesture_.middle = middleOf(gesture_.fingers);
}

void MKMapView::tapped(CGPoint point, int count) {
    const auto annotation = pins_.annotationAt(point, shown_);
    if (!annotation && count % 2 == 0) return zoomAbout(point, goal_.zoom + 1);
    selectAnnotation(annotation);
}

void MKMapView::wheelTurned(CGPoint at, double notches) {
    zoomAbout(convertPointFromView(at, nullptr), goal_.zoom + notches * NotchLevels);
}

void MKMapView::zoomAbout(CGPoint point, double zoom) {
    MapCamera zoomed = goal_;
    zoomed.zoom = std::clamp<double>(zoom, LeastZoom, MostZoom);
    zoomed.put(goal_.placeAt(point), point);
    moveTo(zoomed, ZoomTime);
}
