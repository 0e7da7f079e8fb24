#include "html/view/pens/BrushView.h"

#include <cmath>

#include "platform/device/UIScreen.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/Display.h"

namespace {
constexpr int WidestPen = 128;  // a page may ask for any number
constexpr CGFloat TabletSide = 1024;
constexpr int TipRim = 2;  // clear pixels around the tip, into which its edge can fade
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
    const auto particle = UIImage::imageNamed("handsign_particle.png");
    const auto shape = particle ? particle->imageByScalingToSize({CGFloat(side), CGFloat(side)}) : nullptr;
    const int whole = side + 2 * TipRim;
    std::vector<uint32_t> pixels(size_t(whole * whole));
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x)
            pixels[(y + TipRim) * whole + x + TipRim] =
                ((shape ? shape->pixelAt(x, y) : ~0u) & 0xFF000000) | color_;
    }
    tip_ = UIImage::imageWithPixels(pixels.data(), whole, whole);
    return *tip_;
}

void BrushView::renderLineFromPoint(CGPoint from, CGPoint to) {
    const CGFloat width = isNeedZoom() ? 2 * penSize_ : penSize_;
    const CGPoint way{to.x - from.x, to.y - from.y};
    const int stamps = std::max(1, int(std::ceil(std::hypot(way.x, way.y) * Display::main().pixelScale())));
    const UIImage& sprite = tip(width);
    const CGFloat side = width * sprite.size().width / (sprite.size().width - 2 * TipRim);
    CGContext& context = ink();
    // The end itself gets none: the next move starts there.
    for (int i = 0; i < stamps; ++i) {
        const CGPoint at{from.x + way.x * i / stamps, from.y + way.y * i / stamps};
        // As a part: a whole picture would be moved onto whole pixels, and the line get steps.
        context.drawImagePart(sprite, {{}, sprite.size()}, {at.x - side / 2, at.y - side / 2, side, side});
    }
    inked(from, to, width);
}

/// The dot of an "i"; but a tap alone is no signature.
void BrushView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    const CGPoint at = touches.front()->locationInView(this);
    if (isDrawImage_) renderLineFromPoint(at, at);
}

void BrushView::touchesMoved(const UITouchSet& touches, UIEvent&) {
    isDrawImage_ = true;
    renderLineFromPoint(touches.front()->previousLocationInView(this), touches.front()->locationInView(this));
}
