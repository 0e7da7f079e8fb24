#include "html/view/slider/SliderPopover.h"

#include "html/view/slider/SliderView.h"
#include "os/global/Global.h"
#include "os/graphics/Font.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UILabel.h"
#include "platform/views/CALayer.h"

namespace {
constexpr int TextSizeDp = 12;
constexpr int PaddingDp = 4;
constexpr int GapDp = 7;  // between bubble and thumb
constexpr CGFloat ShownAlpha = 0.7;
constexpr double FadeSeconds = 0.25;
}  // namespace

SliderPopover::SliderPopover(SliderView& view) : delegate_(&view), popover_(std::make_shared<UILabel>()) {
    popover_->setFont(Font(FontBold, Utils::getPixelByDp(TextSizeDp)).getSysFont());
    popover_->setTextColor(UIColor::whiteColor());
    popover_->setTextAlignment(UITextAlignmentCenter);
    popover_->setBackgroundColor(UIColor::blackColor());
    popover_->layer()->setCornerRadius(Utils::getPixelByDp(PaddingDp));
    popover_->setAlpha(0);
    addSubview(popover_);
    const auto follow = [this](UIControl&) {
        isValueChanging_ = true;
        updatePopover();
    };
    addTarget(nullptr, follow, UIControlEventValueChanged);
}

void SliderPopover::show(double value) {
    valueAtTouch_ = value;
    if (!isValueChanging_) setValue(value);
}

void SliderPopover::updatePopover() {
    if (!delegate_) return;
    const std::string text = delegate_->getFormatSliderValue(delegate_->snapped(value()));
    const JRef<String*> measured = newString(text.size() < 2 ? "12" : text);
    Font font(FontBold, Utils::getPixelByDp(TextSizeDp));
    const CGFloat width =
        font.measureTextWidth(measured, 0, measured->length()) + 2 * Utils::getPixelByDp(PaddingDp);
    const int room = Global::getGlobal()->getSliderToastViewHeight();
    const CGSize all = bounds().size;
    const CGFloat x = std::max(0.0, std::min(thumbRect().center().x - width / 2, all.width - width));
    CGFloat y = (all.height - Height) / 2 - room;
    // Right below an edge that would cut it off it rather covers a bit of the thumb.
    for (const UIView* around = superview(); around; around = around->superview())
        if (around->clipsToBounds()) y = std::max(y, convertRectFromView(around->bounds(), around).origin.y);
    popover_->setText(text);
    popover_->setFrame({x, y, width, CGFloat(room - Utils::getPixelByDp(GapDp))});
}

void SliderPopover::fadePopover(CGFloat alpha) {
    UIView::animateWithDuration(FadeSeconds, [popover = popover_, alpha] { popover->setAlpha(alpha); });
}

void SliderPopover::touchesBegan(const UITouchSet& touches, UIEvent& event) {
    if (!delegate_ || !isEnabled()) return;
    valueAtTouch_ = value();
    isValueChanging_ = false;
    updatePopover();
    if (delegate_->getShowToast()) fadePopover(ShownAlpha);
    UISlider::touchesBegan(touches, event);
}

void SliderPopover::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    const auto kept = shared_from_this();
    fadePopover(0);
    UISlider::touchesEnded(touches, event);
    // Wherever the finger lifts: the thumb has moved, and the value has to be what is seen.
    if (std::exchange(isValueChanging_, false) && delegate_) delegate_->onSliderControlChange(value());
}

void SliderPopover::touchesCancelled(const UITouchSet& touches, UIEvent& event) {
    fadePopover(0);
    UISlider::touchesCancelled(touches, event);
    if (std::exchange(isValueChanging_, false)) setValue(valueAtTouch_);
}
