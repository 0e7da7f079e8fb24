#include "html/view/pens/DrawingSurface.h"

#include <cmath>

#include "platform/graphics/CGContext.h"
#include "platform/views/Display.h"

DrawingSurface::DrawingSurface(const CGRect& frame) : UIControl(frame) {}

DrawingSurface::~DrawingSurface() = default;

void DrawingSurface::didMoveToWindow() {
    wholeWay_ = window() ? Display::main().followWholeWay() : nullptr;
}

CGContext& DrawingSurface::ink() {
    if (ink_ && ink_->size() == bounds().size) return *ink_;
    auto fitting = std::make_unique<CGBitmapContext>(bounds().size, Display::main().pixelScale());
    if (ink_) ink_->drawInContext(*fitting, bounds());
    ink_ = std::move(fitting);
    return *ink_;
}

void DrawingSurface::wipeInk() {
    ink_ = nullptr;
    inkArea_ = {};
    setNeedsDisplay();
}

void DrawingSurface::inked(CGPoint from, CGPoint to, CGFloat width) {
    const CGRect way = CGRect(std::min(from.x, to.x), std::min(from.y, to.y), std::abs(to.x - from.x),
                              std::abs(to.y - from.y))
                           .inset(-width - 1, -width - 1);
    inkArea_ = inkArea_.united(way);
    setNeedsDisplayInRect(way);
}

void DrawingSurface::drawRect(const CGRect&, CGContext& context) {
    if (ink_) ink_->drawInContext(context, bounds());
}
