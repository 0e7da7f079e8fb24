#include "platform/controls/UIPageControl.h"

#include <cmath>

#include "platform/controls/ControlColors.h"
#include "platform/graphics/CGContext.h"

namespace {
constexpr CGFloat dotSize = 6;
constexpr CGFloat dotGap = 10;
constexpr CGFloat touchHeight = 36;
}  // namespace

UIPageControl::UIPageControl(const CGRect& frame)
    : UIControl(frame), color_(ControlColors::idle()), currentColor_(ControlColors::tint()) {}

void UIPageControl::setNumberOfPages(int pages) {
    pages_ = std::max(0, pages);
    setCurrentPage(current_);
}

void UIPageControl::setCurrentPage(int page) {
    current_ = std::clamp(page, 0, std::max(0, pages_ - 1));
    setNeedsDisplay();
}

void UIPageControl::setPageIndicatorTintColor(const UIColor& color) {
    color_ = color;
    setNeedsDisplay();
}

void UIPageControl::setCurrentPageIndicatorTintColor(const UIColor& color) {
    currentColor_ = color;
    setNeedsDisplay();
}

CGSize UIPageControl::sizeForNumberOfPages(int pages) const {
    return {std::max(0.0, pages * (dotSize + dotGap) - dotGap), touchHeight};
}

CGRect UIPageControl::dot(int page) const {
    const CGPoint middle = bounds().center();
    const CGFloat left = std::floor(middle.x - sizeForNumberOfPages(pages_).width / 2);
    return {left + page * (dotSize + dotGap), std::floor(middle.y - dotSize / 2), dotSize, dotSize};
}

void UIPageControl::drawRect(const CGRect&, CGContext& context) {
    for (int page = 0; page < pages_; ++page) {
        context.setFillColor(page == current_ ? currentColor_ : color_);
        context.fillPath(CGPath::withEllipse(dot(page)));
    }
}

void UIPageControl::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    UIControl::touchesEnded(touches, event);
    const CGPoint point = touches.front()->locationInView(this);
    if (!isEnabled() || !bounds().contains(point)) return;
    const int before = current_;
    setCurrentPage(current_ + (point.x < dot(current_).center().x ? -1 : 1));
    if (current_ != before) sendActionsForControlEvents(UIControlEventValueChanged);
}
