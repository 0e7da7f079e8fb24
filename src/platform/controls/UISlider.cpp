#include "platform/controls/UISlider.h"

#include <algorithm>

#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

namespace {
constexpr CGFloat thumbSize = 23;
constexpr CGFloat trackHeight = 4;
constexpr CGFloat stillDistance = 4;  // a finger that stays nearer to its start taps
constexpr CGFloat trembling = 10;     // one on its way along the slider may go so far up or down
}  // namespace

UISlider::UISlider(const CGRect& frame) : UIControl(frame) {}

void UISlider::setValue(double value) {
    value = std::clamp(value, minimum_, std::max(minimum_, maximum_));
    if (value == value_) return;
    value_ = value;
    setNeedsDisplay();
}
void UISlider::setMinimumValue(double value) {
    minimum_ = value;
    setValue(value_);
    setNeedsDisplay();
}
void UISlider::setMaximumValue(double value) {
    maximum_ = value;
    setValue(value_);
    setNeedsDisplay();
}

void UISlider::setThumbImage(const std::shared_ptr<UIImage>& image, unsigned state) {
    (state == UIControlStateHighlighted ? thumbPressed_ : thumbNormal_) = image;
    setNeedsDisplay();
}
void UISlider::setMinimumTrackImage(const std::shared_ptr<UIImage>& image) {
    trackBefore_ = image;
    setNeedsDisplay();
}
void UISlider::setMaximumTrackImage(const std::shared_ptr<UIImage>& image) {
    trackAfter_ = image;
    setNeedsDisplay();
}

std::shared_ptr<UIImage> UISlider::thumb() const {
    return isHighlighted() && thumbPressed_ ? thumbPressed_ : thumbNormal_;
}

CGRect UISlider::thumbRect() const {
    const auto image = thumb();
    const CGSize size = image ? image->size() : CGSize{thumbSize, thumbSize};
    const CGRect all = bounds();
    const double part = maximum_ > minimum_ ? (value_ - minimum_) / (maximum_ - minimum_) : 0;
    return {part * std::max(0.0, all.size.width - size.width), (all.size.height - size.height) / 2,
            size.width, size.height};
}

void UISlider::touchesBegan(const UITouchSet& touches, UIEvent& event) {
    // A finger beside the thumb pulls it along from where it is, and a tap there brings it to the finger.
    stroke_ = Stroke::Unclear;
    start_ = touches.front()->locationInView(this);
    grip_ = start_.x - thumbRect().center().x;
    UIControl::touchesBegan(touches, event);
}

void UISlider::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    const bool isTap = stroke_ == Stroke::Unclear && isHighlighted();
    if (isTap && std::abs(grip_) > thumbRect().size.width / 2) {
        stroke_ = Stroke::Along;
        grip_ = 0;
        touchesMoved(touches, event);
    }
    UIControl::touchesEnded(touches, event);
}

void UISlider::touchesMoved(const UITouchSet& touches, UIEvent&) {
    const CGPoint at = touches.front()->locationInView(this);
    const CGFloat along = std::abs(at.x - start_.x), across = std::abs(at.y - start_.y);
    if (along >= stillDistance && along >= across) stroke_ = Stroke::Along;
    if (stroke_ == Stroke::Unclear && across >= trembling) stroke_ = Stroke::Across;
    const CGFloat way = bounds().size.width - thumbRect().size.width;
    if (stroke_ != Stroke::Along || !isEnabled() || way <= 0) return;
    const CGFloat middle = at.x - grip_;
    const double old = value_;
    setValue(minimum_ + (middle - thumbRect().size.width / 2) / way * (maximum_ - minimum_));
    if (value_ != old) sendActionsForControlEvents(UIControlEventValueChanged);
}

bool UISlider::holdsDrag() const {
    return isEnabled() && stroke_ != Stroke::Across;
}

void UISlider::drawRect(const CGRect&, CGContext& context) {
    const CGRect all = bounds(), knob = thumbRect();
    const CGFloat middle = knob.center().x;
    const auto track = [&](CGFloat from, CGFloat to, const std::shared_ptr<UIImage>& image,
                           const UIColor& color) {
        const CGFloat height = image ? image->size().height : trackHeight;
        const CGRect place(from, (all.size.height - height) / 2, std::max(0.0, to - from), height);
        if (place.isEmpty()) return;
        if (image) return context.drawImage(*image, place);
        context.setFillColor(color);
        context.fillPath(CGPath::withRoundedRect(place, height / 2));
    };
    track(middle, all.size.width, trackAfter_, UIColor::colorWithWhite(0.75, 1));
    track(0, middle, trackBefore_, UIColor(0.2, 0.5, 0.9));
    if (const auto image = thumb()) return context.drawImage(*image, knob);
    context.setFillColor(isHighlighted() ? UIColor::colorWithWhite(0.9, 1) : UIColor::whiteColor());
    context.setStrokeColor(UIColor::colorWithWhite(0.65, 1));
    context.drawPath(CGPath::withEllipse(knob.inset(0.5, 0.5)), CGPathFillStroke);
}
