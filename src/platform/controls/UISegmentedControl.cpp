#include "platform/controls/UISegmentedControl.h"

#include <cmath>

#include "platform/controls/ControlColors.h"
#include "platform/controls/UILabel.h"
#include "platform/graphics/CGContext.h"

namespace {
constexpr CGFloat height = 34;
constexpr CGFloat radius = 9;
constexpr CGFloat rim = 3;
constexpr CGFloat titleMargin = 14;
constexpr CGFloat titleSize = 14;
}  // namespace

UISegmentedControl::UISegmentedControl(const std::vector<std::string>& items) : tint_(ControlColors::tint()) {
    for (const std::string& item : items) {
        const auto& label = labels_.emplace_back(std::make_shared<UILabel>());
        label->setText(item);
        label->setTextAlignment(UITextAlignmentCenter);
        addSubview(label);
    }
    setSelectedSegmentIndex(UISegmentedControlNoSegment);
    sizeToFit();
}

void UISegmentedControl::setSelectedSegmentIndex(int segment) {
    selected_ = segment >= 0 && segment < numberOfSegments() ? segment : UISegmentedControlNoSegment;
    for (int i = 0; const auto& label : labels_) {
        const bool chosen = i++ == selected_;
        label->setFont(chosen ? UIFont::boldSystemFontOfSize(titleSize)
                              : UIFont::systemFontOfSize(titleSize));
        label->setTextColor(chosen ? tint_ : ControlColors::caption());
    }
    setNeedsDisplay();
}

void UISegmentedControl::setTintColor(const UIColor& color) {
    tint_ = color;
    setSelectedSegmentIndex(selected_);
}

CGSize UISegmentedControl::sizeThatFits(CGSize) const {
    CGFloat widest = 0;
    for (const auto& label : labels_)
        widest = std::max(widest, UIFont::boldSystemFontOfSize(titleSize).widthOfText(label->text()));
    return {std::ceil(widest + 2 * titleMargin) * numberOfSegments(), height};
}

CGRect UISegmentedControl::segmentRect(int segment) const {
    const CGRect inner = bounds().inset(rim, rim);
    const CGFloat width = inner.size.width / numberOfSegments();
    return {std::round(inner.origin.x + segment * width), inner.origin.y, std::round(width),
            inner.size.height};
}

void UISegmentedControl::layoutSubviews() {
    for (int i = 0; const auto& label : labels_) label->setFrame(segmentRect(i++));
}

void UISegmentedControl::drawRect(const CGRect&, CGContext& context) {
    context.setFillColor(ControlColors::well());
    context.fillPath(CGPath::withRoundedRect(bounds(), radius));
    if (selected_ == UISegmentedControlNoSegment) return;
    context.setFillColor(UIColor::whiteColor());
    context.fillPath(CGPath::withRoundedRect(segmentRect(selected_), radius - 2));
}

void UISegmentedControl::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    UIControl::touchesEnded(touches, event);
    const CGPoint point = touches.front()->locationInView(this);
    if (!isEnabled() || labels_.empty() || !bounds().contains(point)) return;
    const int segment = static_cast<int>(point.x / bounds().size.width * numberOfSegments());
    if (segment == selected_) return;
    setSelectedSegmentIndex(segment);
    sendActionsForControlEvents(UIControlEventValueChanged);
}
