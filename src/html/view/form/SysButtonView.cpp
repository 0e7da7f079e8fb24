#include "html/view/form/SysButtonView.h"

#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"

namespace {
constexpr unsigned CaptionColor = 0xFF3980F4;
constexpr unsigned DisabledCaptionColor = 0xFF646464;
constexpr int TextSizeDp = 14;
constexpr Point9Area Corners = {8, 8, 8, 8};  // of the pictures, which are not stretched
}  // namespace

void SysButtonView::initCssProperties() {
    ButtonView::initCssProperties();
    fontColor = style.getFontcolor(CaptionColor);
}

void SysButtonView::paint(Graphics* graphics, const RectExt& area) {
    RectExt inner = area;
    inner.zoom(-1);
    if (const JRef<ImageExt*> face =
            getJImageFromBundle(isPressed() ? "button_selected_fill.png" : "button_fill.png")) {
        const JRef<ImageExt*> fitting = new ImageExt(getPoint9ImageWithOriImage(face->getImage(), Corners));
        graphics->drawImage(fitting, inner);
    }
    const JRef<Font*> captionFont =
        ResMng::getFont(style.getFontStyle(0), style.getFontsize(TextSizeDp, false));
    graphics->drawSingleLineString(captionFont, value, inner, disabled ? DisabledCaptionColor : fontColor,
                                   style.getTextAlign(AlignCenter), style.getVerticalAlign(AlignMiddle));
}
