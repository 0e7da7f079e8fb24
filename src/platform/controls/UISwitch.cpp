#include "platform/controls/UISwitch.h"

#include "platform/controls/ControlColors.h"
#include "platform/graphics/CGContext.h"
#include "platform/views/CALayer.h"

namespace {
constexpr CGSize size{48, 28};
constexpr CGFloat rim = 3;
constexpr CGFloat knobSize = size.height - 2 * rim;
constexpr double turnTime = 0.15;
}  // namespace

UISwitch::UISwitch(const CGRect& frame)
    : UIControl({frame.origin, size}), knob_(std::make_shared<UIView>()), onColor_(ControlColors::tint()) {
    knob_->setBackgroundColor(UIColor::whiteColor());
    knob_->layer()->setCornerRadius(knobSize / 2);
    knob_->setUserInteractionEnabled(false);
    addSubview(knob_);
    setOn(false);
    addTarget(
        this,
        [this](UIControl&) {
            setOn(!on_, true);
            sendActionsForControlEvents(UIControlEventValueChanged);
        },
        UIControlEventTouchUpInside);
}

void UISwitch::setOn(bool on, bool animated) {
    on_ = on;
    setNeedsDisplay();
    const auto move = [this] {
        knob_->setFrame({on_ ? size.width - rim - knobSize : rim, rim, knobSize, knobSize});
    };
    animated ? animateWithDuration(turnTime, move) : move();
}

void UISwitch::setOnTintColor(const UIColor& color) {
    onColor_ = color;
    setNeedsDisplay();
}

void UISwitch::drawRect(const CGRect&, CGContext& context) {
    const UIColor track = on_ ? onColor_ : ControlColors::idle();
    context.setFillColor(isEnabled() ? track : track.colorWithAlphaComponent(0.4));
    context.fillPath(CGPath::withRoundedRect({{}, size}, size.height / 2));
}
