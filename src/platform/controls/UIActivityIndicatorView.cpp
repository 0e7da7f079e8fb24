#include "platform/controls/UIActivityIndicatorView.h"

#include <cmath>

#include "platform/graphics/CGContext.h"
#include "platform/loop/NSTimer.h"

namespace {
constexpr int spokes = 12;
CGFloat sizeOf(UIActivityIndicatorViewStyle style) {
    return style == UIActivityIndicatorViewStyle::WhiteLarge ? 37 : 20;
}
}  // namespace

UIActivityIndicatorView::UIActivityIndicatorView(UIActivityIndicatorViewStyle style)
    : UIActivityIndicatorView(CGRect(0, 0, sizeOf(style), sizeOf(style))) {
    style_ = style;
}

UIActivityIndicatorView::UIActivityIndicatorView(const CGRect& frame) : UIView(frame) {
    setUserInteractionEnabled(false);
    setHidden(true);
}

UIActivityIndicatorView::~UIActivityIndicatorView() {
    if (timer_) timer_->invalidate();
}

void UIActivityIndicatorView::startAnimating() {
    animating_ = true;
    setHidden(false);
    update();
}
void UIActivityIndicatorView::stopAnimating() {
    animating_ = false;
    setHidden(true);
    update();
}
void UIActivityIndicatorView::didMoveToWindow() {
    update();
}

/// Turns only while it can be seen.
void UIActivityIndicatorView::update() {
    const bool turns = animating_ && window();
    if (turns == (timer_ != nullptr)) return;
    if (timer_) timer_->invalidate();
    timer_.reset();
    if (turns)
        timer_ = NSTimer::scheduledTimerWithTimeInterval(
            1.0 / spokes, this,
            [this](NSTimer&) {
                step_ = (step_ + 1) % spokes;
                setNeedsDisplay();
            },
            true);
}

CGSize UIActivityIndicatorView::sizeThatFits(CGSize) const {
    return {sizeOf(style_), sizeOf(style_)};
}

void UIActivityIndicatorView::drawRect(const CGRect&, CGContext& context) {
    const CGPoint middle = bounds().center();
    const CGFloat size = sizeOf(style_), width = size / 10;
    const CGFloat white = style_ == UIActivityIndicatorViewStyle::Gray ? 0.4 : 1;
    context.setLineWidth(width);
    context.setLineCap(CGLineCapRound);
    for (int i = 0; i < spokes; ++i) {
        const double angle = 2 * M_PI * i / spokes - M_PI / 2;
        const int age = (step_ - i + spokes) % spokes;  // the youngest is the brightest
        context.setStrokeColor(UIColor::colorWithWhite(white, 1 - 0.8 * age / spokes));
        CGPath spoke;
        spoke.moveTo({middle.x + std::cos(angle) * size * 0.25, middle.y + std::sin(angle) * size * 0.25});
        spoke.lineTo({middle.x + std::cos(angle) * (size / 2 - width),
                      middle.y + std::sin(angle) * (size / 2 - width)});
        context.strokePath(spoke);
    }
}
