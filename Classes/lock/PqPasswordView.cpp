#include "Classes/lock/PqPasswordView.h"

#include <algorithm>
#include <cmath>

#include "Classes/lock/PatternSkin.h"
#include "os/graphics/Palette.h"
#include "os/utils/Colours.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/NSTimer.h"
#include "platform/views/Display.h"

namespace {

constexpr int CircleCount = 9;
constexpr CGFloat FirstCentre = 40;
constexpr CGFloat Pitch = 100;
constexpr CGFloat Radius = 30;
constexpr int DefaultPathSize = 10;
constexpr NSTimeInterval ShownTime = 1.0;

CGPoint centreOf(int circle) {
    const int column = circle % 3, row = circle / 3;
    return {FirstCentre + Pitch * column, FirstCentre + Pitch * row};
}

UIColor halfSeenThrough(unsigned colour) {
    return toUIColor(MAKE_RGB_BY_COLORREF(colour, 128));
}

std::shared_ptr<UIImage> skinImage(const PatternSkin& skin, const char* key, const char* bundleName) {
    const auto own = skin.image(key);
    return own ? own : UIImage::imageNamed(bundleName);
}

}  // namespace

PqPasswordView::PqPasswordView(const CGRect& frame) : UIView(frame) {
    setBackgroundColor(UIColor::clearColor());
    loadSkin();
}

PqPasswordView::~PqPasswordView() = default;

void PqPasswordView::loadSkin() {
    const PatternSkin skin;
    ring_ = skinImage(skin, "cell-icon", "patternbackground.png");
    mark_ = skinImage(skin, "cell-selected-icon", "patternnormal.png");
    errorMark_ = skinImage(skin, "cell-error-icon", "patternselect.png");
    pathColour_ = halfSeenThrough(skin.colour("line-color", Palette::Accent));
    patherrorColour_ = halfSeenThrough(skin.colour("line-error-color", Palette::Danger));
    pathsize_ = skin.number("line-size", DefaultPathSize);
}

// ---- The stroke

void PqPasswordView::didMoveToWindow() {
    wholeWay_ = window() ? Display::main().followWholeWay() : nullptr;
}

bool PqPasswordView::hasVistedCircle(int circle) const {
    return std::ranges::find(trackingIds_, circle) != trackingIds_.end();
}

std::string PqPasswordView::getPassword() const {
    std::string pattern;
    for (const int circle : trackingIds_) pattern += std::to_string(circle);
    return pattern;
}

void PqPasswordView::resetTrackingState() {
    if (resetTimer_) resetTimer_->invalidate();
    trackingIds_.clear();
    isError_ = false;
    setNeedsDisplay();
}

void PqPasswordView::track(const UITouchSet& touches) {
    const CGPoint at = previousTouchPoint_ = touches.front()->locationInView(this);
    for (int circle = 0; circle < CircleCount; ++circle) {
        const CGPoint centre = centreOf(circle);
        if (std::hypot(at.x - centre.x, at.y - centre.y) < Radius && !hasVistedCircle(circle))
            trackingIds_.push_back(circle);
    }
    setNeedsDisplay();
}

void PqPasswordView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    resetTrackingState();
    track(touches);
}

void PqPasswordView::touchesMoved(const UITouchSet& touches, UIEvent&) {
    if (isTracking()) track(touches);  // a stroke that began beside the circles counts for nothing
}

void PqPasswordView::touchesEnded(const UITouchSet&, UIEvent&) {
    const auto self = shared_from_this();  // the delegate may close its screen
    if (isTracking() && delegate_) delegate_->passwordView(getPassword());
    setNeedsDisplay();
    resetTimer_ = NSTimer::scheduledTimerWithTimeInterval(
        ShownTime, RunLoop::Target(this), [this](NSTimer&) { resetTrackingState(); }, false);
}

void PqPasswordView::touchesCancelled(const UITouchSet&, UIEvent&) {
    resetTrackingState();
}

// ---- Painting

void PqPasswordView::drawRect(const CGRect&, CGContext& context) {
    for (int circle = 0; circle < CircleCount; ++circle) {
        const CGPoint centre = centreOf(circle);
        const CGRect square(centre.x - Radius, centre.y - Radius, 2 * Radius, 2 * Radius);
        if (ring_) context.drawImage(*ring_, square);
        if (!hasVistedCircle(circle)) continue;
        if (mark_) context.drawImage(*mark_, square);
        if (errorMark_ && isError_) context.drawImage(*errorMark_, square);
    }
    if (isTracking() && pathsize_ > 0) drawPath(context);
}

void PqPasswordView::drawPath(CGContext& context) const {
    CGPath path;
    path.moveTo(centreOf(trackingIds_.front()));
    for (size_t i = 1; i < trackingIds_.size(); ++i) path.lineTo(centreOf(trackingIds_[i]));
    path.lineTo(previousTouchPoint_);
    context.setStrokeColor(isError_ ? patherrorColour_ : pathColour_);
    context.setLineWidth(pathsize_);
    context.setLineJoin(CGLineJoinRound);
    context.strokePath(path);
}
