#include "html/view/pens/BrushView.h"

#include <cmath>

#include "platform/device/UIScreen.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/Display.h"

namespace {
constexpr int WidestPen = 128;  // a page may ask for any number
constexpr CGFloat TabletSide = 1024;
}  // namespace

BrushView::BrushView(const CGRect& frame, int penSize) : DrawingSurface(frame) {
    setPenSize(penSize);
}

void BrushView::erase() {
    wipeInk();
    isDrawImage_ = false;
}

void BrushView::setPenSize(int size) {
    penSize_ = std::clamp(size, 1, WidestPen);
    tip_ = nullptr;
}

void BrushView::setBrushColor(uint32_t color) {
    color_ = color & 0xFFFFFF;
    tip_ = nullptr;
}

bool BrushView::isNeedZoom() const {
    const CGSize screen = UIScreen::mainScreen().bounds().size, own = bounds().size;
    return std::max(screen.width, screen.height) >= TabletSide &&
           own.width * own.height > screen.width * screen.height / 4;
}

CGSize BrushView::imageSize() const {
    const CGFloat zoom = isNeedZoom() ? 0.5 : 1;
    return {std::floor(bounds().size.width * zoom), std::floor(bounds().size.height * zoom)};
}

const UIImage& BrushView::tip(CGFloat width) {
    if (tip_) return *tip_;
    // Twice as fine as the screen, so that a stamp can lie between its pixels.
    const int side = int(std::ceil(2 * width * Display::main().pixelScale()));
    std::vector<uint32_t> pixels(size_t(side * side), 0xFF000000 | color_);
    if (const auto particle = UIImage::imageNamed("handsign_particle.png")) {
        const auto shape = particle->imageByScalingToSize({CGFloat(side), CGFloat(side)});
        for (int i = 0; i < side * side; ++i)
            pixels[i] = (shape->pixelAt(i % side, i / side) & 0xFF000000) | color_;
    }
    tip_ = UIImage::imageWithPixels(pixels.data(), side, side);
    return *tip_;
}

void BrushView::renderLineFromPoint(CGPoint from, CGPoint to) {
    const CGFloat width = isNeedZoom() ? 2 * penSize_ : penSize_;
    const CGPoint way{to.x - from.x, to.y - from.y};
    const int stamps = std::max(1, int(std::ceil(std::hypot(way.x, way.y) * Display::main().pixelScale())));
    const UIImage& sprite = tip(width);
    CGContext& context = ink();
    // The end itself gets none: the next move starts there.
    for (int i = 0; i < stamps; ++i) {
        const CGPoint at{from.x + way.x * i / stamps, from.y + way.y * i / stamps};
        context.drawImage(sprite, {at.x - width / 2, at.y - width / 2, width, width});
    }
    inked(from, to, width);
}

void BrushView::touchesMoved(const UITouchSet& touches, UIEvent&) {
    isDrawImage_ = true;  // a script may have erased under the finger
    renderLineFromPoint(touches.front()->previousLocationInView(this), touches.front()->locationInView(this));
}
