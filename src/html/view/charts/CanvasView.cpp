#include "html/view/charts/CanvasView.h"

#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "os/image/Bitmap.h"
#include "os/utils/Sizes.h"
#include "platform/graphics/CGContext.h"
#include "platform/views/Display.h"

namespace {
constexpr unsigned White = 0xffffffff;
/// A page may ask for any size; beyond this the picture gets coarser instead of larger.
constexpr double MostPixels = 16e6;
}  // namespace

CanvasView::CanvasView(Element* source) : View(source) {
    wndStyle = WndStyleFocusable;
}
CanvasView::~CanvasView() = default;

SizeExt CanvasView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth >= 0 ? styleWidth : std::min(getPreferredSpan(0), availableWidth);
    rect.height = styleHeight >= 0 ? styleHeight : getPreferredSpan(1);
    shownSize_ = {rect.width, rect.height};
    return *shownSize_;
}

int CanvasView::getPreferredSpan(int axis) {
    if (axis == 0) return int(Global::getGlobal()->getCurrentScreenSize().width);
    return axis == 1 ? Utils::getPixelByDp(100) : 0;
}

int CanvasView::attributeSize(int attributeId) const {
    const JRef<AttributeLength*> length = attributes->getAttribute_Length(attributeId);
    return length ? std::max<int>(length->value, 0) : 0;
}

JRef<Graphics*> CanvasView::getGraphics() {
    if (!bitmap_) {
        // One that is still hidden has no place yet, but may be drawn on.
        const auto asked = [&](int styled, int attributeId, int axis) {
            const int given = styled > 0 ? styled : attributeSize(attributeId);
            return given > 0 ? given : getPreferredSpan(axis);
        };
        surface_.width =
            shownSize_ ? shownSize_->width : asked(style.getStyleWidth(getPreferredSpan(0)), AttrWidth, 0);
        surface_.height = shownSize_ ? shownSize_->height : asked(getStyleHeight(SizeNotSet), AttrHeight, 1);
        if (surface_.width <= 0 || surface_.height <= 0) return nullptr;
        const CGSize size = surface_.GetCGRect().size;
        const double scale =
            std::min<double>(Display::main().pixelScale(), std::sqrt(MostPixels / size.width / size.height));
        bitmap_ = new Bitmap(std::make_unique<CGBitmapContext>(size, scale));
        clearScreen();
    }
    return bitmap_->getGraphic();
}

void CanvasView::clearScreen() {
    if (const JRef<Graphics*> graphics = getGraphics()) graphics->fillRectangle(White, surface_);
}

void CanvasView::paint(Graphics* graphics, const RectExt& area) {
    if (getGraphics()) graphics->drawImage(bitmap_, area);
}
