#include "platform/views/CALayer.h"

#include "platform/animation/ViewAnimator.h"
#include "platform/views/UIView.h"
#include "platform/views/ViewPainter.h"

void CALayer::redraw() {
    view_.setNeedsDisplay();
}

void CALayer::setBorderWidth(CGFloat width) {
    borderWidth_ = width;
    redraw();
}
void CALayer::setBorderColor(const UIColor& color) {
    borderColor_ = color;
    redraw();
}
void CALayer::setCornerRadius(CGFloat radius) {
    cornerRadius_ = radius;
    redraw();
}

bool CALayer::masksToBounds() const {
    return view_.clipsToBounds();
}
void CALayer::setMasksToBounds(bool clips) {
    view_.setClipsToBounds(clips);
}
const UIColor& CALayer::backgroundColor() const {
    return view_.backgroundColor();
}
void CALayer::setBackgroundColor(const UIColor& color) {
    view_.setBackgroundColor(color);
}
CGRect CALayer::bounds() const {
    return view_.bounds();
}
CGRect CALayer::frame() const {
    return view_.frame();
}

void CALayer::renderInContext(CGContext& context) {
    ViewPainter::drawInContext(view_, context);
}

void CALayer::addAnimation(const std::shared_ptr<CAAnimation>& animation, const std::string& key) {
    ViewAnimator::shared().addToLayer(view_, animation, key);
}
std::shared_ptr<CAAnimation> CALayer::animationForKey(const std::string& key) const {
    return ViewAnimator::shared().layerAnimation(view_, key);
}
void CALayer::removeAnimationForKey(const std::string& key) {
    ViewAnimator::shared().removeFromLayer(view_, &key);
}
void CALayer::removeAllAnimations() {
    ViewAnimator::shared().removeFromLayer(view_, nullptr);
}
