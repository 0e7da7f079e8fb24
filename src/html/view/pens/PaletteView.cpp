#include "html/view/pens/PaletteView.h"

#include "os/utils/PopupGeometry.h"
#include "platform/device/UIDevice.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/TouchDispatcher.h"

namespace {
constexpr double PauseSeconds = 1;
constexpr CGFloat DotLength = 0.01;  // a line without any isn't drawn
// On a tablet: a character that is written smaller than this stays small beside the others, such as a comma.
constexpr CGSize LeastCharacter{240, 288};
}  // namespace

void PaletteView::setImageFullPath(const std::string& path) {
    background_ = path.empty() ? nullptr : UIImage::imageWithContentsOfFile(path);
    setNeedsDisplay();
}

void PaletteView::clearPalette() {
    RunLoop::main().cancel(pause_);
    isNeedSave_ = false;
    background_ = nullptr;
    wipeInk();
}

void PaletteView::stopThred() {
    RunLoop::main().cancel(pause_);
    if (isNeedSave_) readyAutoSave();
}

std::shared_ptr<UIImage> PaletteView::character() {
    if (UIDevice::currentDevice().userInterfaceIdiom() != UIUserInterfaceIdiomPad)
        return getCurrentPaletteImage();
    const CGRect& written = inkArea();
    const CGFloat scale = std::max(
        {1.0, written.size.width / LeastCharacter.width, written.size.height / LeastCharacter.height});
    const CGSize size{LeastCharacter.width * scale, LeastCharacter.height * scale};
    const CGPoint middle = written.center();
    CGBitmapContext piece(size);
    piece.translate(size.width / 2 - middle.x, size.height / 2 - middle.y);
    DrawingSurface::drawRect(bounds(), piece);
    return piece.makeImage();
}

void PaletteView::readyAutoSave() {
    isNeedSave_ = false;
    if (!isNeedClearPalette_) return;
    finishWriting(character());
    wipeInk();
}

void PaletteView::drawRect(const CGRect& dirty, CGContext& context) {
    if (background_) {
        const RectExt area(0, 0, int(bounds().size.width), int(bounds().size.height));
        const CGSize size = background_->size();
        context.drawImage(*background_,
                          Utils::getCenterImageRect(area, int(size.width), int(size.height)).GetCGRect());
    }
    DrawingSurface::drawRect(dirty, context);
}

void PaletteView::draw(CGPoint from, CGPoint to) {
    CGPath segment;
    segment.moveTo(from);
    segment.lineTo(to);
    CGContext& context = ink();
    context.setStrokeColor(color_);
    context.setLineWidth(width_);
    context.setLineCap(CGLineCapRound);
    context.strokePath(segment);
    inked(from, to, width_);
    isNeedSave_ = true;
}

void PaletteView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    RunLoop::main().cancel(pause_);
    if (closeAllPopView() || !hasInk()) return;
    const CGPoint at = touches.front()->locationInView(this);
    draw(at, {at.x + DotLength, at.y});
}

void PaletteView::touchesMoved(const UITouchSet& touches, UIEvent&) {
    const CGPoint from = touches.front()->previousLocationInView(this);
    const CGPoint to = touches.front()->locationInView(this);
    if (from != to) draw(from, to);
}

/// A tap alone draws nothing, and so writes a blank.
void PaletteView::touchesEnded(const UITouchSet&, UIEvent&) {
    RunLoop::main().cancel(pause_);
    // A stroke that has begun in time belongs to the same character, though the client was busy.
    TouchDispatcher::whenHeld(
        PauseSeconds, this, [this] { readyAutoSave(); }, &pause_);
}

void PaletteView::touchesCancelled(const UITouchSet& touches, UIEvent& event) {
    if (isNeedSave_) touchesEnded(touches, event);
}
