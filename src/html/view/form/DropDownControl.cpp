#include "html/view/form/DropDownControl.h"

#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/PopupGeometry.h"
#include "os/utils/Sizes.h"
#include "platform/graphics/CGContext.h"

namespace {
constexpr int IconDp = 24;
constexpr unsigned TileAlpha = 0x14;
constexpr CGFloat QuietIconAlpha = 0.4;  // about as faint as the text beside it
}  // namespace

DropDownControl::DropDownControl(Element* of, const char* icon) : FormControl(of), bundleIcon_(icon) {}

DropDownControl::~DropDownControl() = default;

void DropDownControl::initCssProperties() {
    FormControl::initCssProperties();
    const JRef<String*> side = style.getButtonLocation(nullptr);
    if (!side || side->equalsIgnoreCase("right")) {
        buttonLocation = ButtonLocation::Right;
    } else {
        buttonLocation = side->equalsIgnoreCase("left") ? ButtonLocation::Left : ButtonLocation::None;
    }
}

void DropDownControl::loadImages() {
    icon_ = styleImage("icon", bundleIcon_);
    overlay_ = styleImage("overlay", "common_overlay.png");
    pressedOverlay_ = styleImage("overlay-click", "common_overlay_click.png");
}

JRef<ImageExt*> DropDownControl::buttonIcon() {
    return icon_;
}

RectExt DropDownControl::buttonArea() const {
    const int width =
        buttonLocation == ButtonLocation::None ? 0 : std::min(rect.width, Utils::getPixelByDp(ButtonDp));
    return {buttonLocation == ButtonLocation::Left ? 0 : rect.width - width, 0, width, rect.height};
}

RectExt DropDownControl::textArea() const {
    const int button = buttonArea().width;
    // Inside the border too, so that the text starts where that of a text line does.
    RectExt beside(buttonLocation == ButtonLocation::Left ? button : 0, 0, rect.width - button, rect.height);
    beside.zoom(-borderSize);
    return padded(beside);
}

RectExt DropDownControl::clearSignArea() const {
    const int side = Utils::getPixelByDp(ClearSignDp);
    const int end = buttonLocation == ButtonLocation::Right ? buttonArea().x : rect.width;
    return {end - Utils::getPixelByDp(ClearGapDp) - side, (rect.height - side) / 2, side, side};
}

bool DropDownControl::meansSign(PointExt finger, RectExt sign) {
    if (sign.width <= 0) return false;
    sign.zoom(Utils::getPixelByDp(ClearGapDp));
    return sign.contains(finger.x, finger.y);
}

void DropDownControl::paint(Graphics* graphics, const RectExt& area) {
    beginFace(*graphics, area, shownFill(backgroundColor));
    if (const RectExt button = buttonArea(); button.width > 0) {
        // In any theme a little darker than the field, or lighter where its text is light.
        const unsigned tint = MAKE_RGB_BY_COLORREF(fontColor, TileAlpha);
        graphics->fillRectangle(shownFill(style.getButtonBackgroundColor(tint)), button);
        if (const JRef<ImageExt*>& cover = isPressed(WholeView) ? pressedOverlay_ : overlay_)
            graphics->drawImage(cover, button);
        const int side = Utils::getPixelByDp(IconDp);
        if (const JRef<ImageExt*> icon = buttonIcon()) {
            CGContext& context = *graphics->getContext();
            context.saveGState();
            if (isQuiet()) context.setAlpha(QuietIconAlpha);
            graphics->drawImage(icon, Utils::getCenterImageRect(button, side, side));
            context.restoreGState();
        }
    }
    paintContent(*graphics, textArea());
    finishFace(*graphics, area, shownBorder());
}
