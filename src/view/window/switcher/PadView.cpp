#include "view/window/switcher/PadView.h"

#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"

namespace {
constexpr int Radius = 12;
constexpr unsigned NameColor = MAKE_RGB(255, 250, 250, 255);
constexpr unsigned OutlineColor = MAKE_RGB(179, 179, 179, 255);
constexpr unsigned FaultColor = MAKE_RGB(250, 27, 27, 255);
}  // namespace

RectExt PadView::imageRect() const {
    const RectExt all(bounds());
    const int top = appName.empty() ? 0 : NameHeight;
    return {0, top, all.width, all.height - top};
}

int PadView::cellAt(PointExt point) const {
    return image && imageRect().contains(point.x, point.y) ? 0 : NoCell;
}

void PadView::paint(Graphics& graphics, const RectExt& area) {
    const JRef<Font*> font = ResMng::getFont(FontBold, 14);
    if (!hidesName) {
        graphics.drawString(font, newString(appName), {0, 0, area.width, NameHeight}, NameColor,
                            AlignCenter | AlignTop);
    }
    RectExt picture = imageRect();
    if (!image) return graphics.drawString(font, newString("image did not exist"), picture, FaultColor, 0);
    picture.zoom(-1);  // the outline is drawn along its middle
    graphics.drawImageWithin(image, picture, picture, Radius);
    graphics.drawRoundRect(OutlineColor, picture, Radius, 0, 2);
}
