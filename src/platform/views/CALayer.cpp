#include "platform/views/CALayer.h"

#include "platform/animation/ViewAnimator.h"
#include "platform/views/UIView.h"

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

void CALayer::setMasksToBounds(bool clips) {
    view_.setClipsToBounds(clips);
}
void CALayer::setBackgroundColor(const UIColor& color) {
    view_.setBackgroundColor(color);
}

void CALayer::addAnimation(const std::shared_ptr<CAAnimation>& animation, const std::string& key) {
    ViewAnimator::shared().addToLayer(view_, animation, key);
}
void CALayer::removeAnimationForKey(const std::string& key) {
    ViewAnimator::shared().removeFromLayer(view_, &key);
}
void CALayer::removeAllAnimations() {
    ViewAnimator::shared().removeFromLayer(view_, nullptr);
}
