#include "platform/controls/UIProgressView.h"

#include <algorithm>

#include "platform/graphics/CGContext.h"

UIProgressView::UIProgressView(const CGRect& frame)
    : UIView(frame), progressColor_(0.2, 0.5, 0.9), trackColor_(UIColor::colorWithWhite(0.8, 1)) {}

void UIProgressView::setProgress(double progress) {
    progress_ = std::clamp(progress, 0.0, 1.0);
    setNeedsDisplay();
}
void UIProgressView::setProgressTintColor(const UIColor& color) {
    progressColor_ = color;
    setNeedsDisplay();
}
void UIProgressView::setTrackTintColor(const UIColor& color) {
    trackColor_ = color;
    setNeedsDisplay();
}

void UIProgressView::drawRect(const CGRect&, CGContext& context) {
    const auto bar = [&](const CGRect& place, const UIColor& color) {
        if (place.isEmpty()) return;
        context.setFillColor(color);
        context.fillPath(CGPath::withRoundedRect(place, std::min(place.size.height, place.size.width) / 2));
    };
    CGRect place = bounds();
    bar(place, trackColor_);
    place.size.width *= progress_;
    bar(place, progressColor_);
}
