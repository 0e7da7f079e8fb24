#include "html/view/form/SysButtonView.h"

#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"

namespace {
constexpr unsigned CaptionColour = 0xFF3980F4;
constexpr unsigned QuietColour = 0xFF646464;
constexpr Point9Area Corners = {8, 8, 8, 8};  // of the pictures, which are not stretched
}  // namespace

void SysButtonView::paint(Graphics* graphics, const RectExt& area) {
    const JRef<ImageExt*> face =
        getJImageFromBundle(isPressed() ? "button_selected_fill.png" : "button_fill.png");
    if (face) {
        const JRef<ImageExt*> fitting = new ImageExt(getPoint9ImageWithOriImage(face->getImage(), Corners));
        graphics->drawImage(fitting, area);
    }
    paintCaption(*graphics, area, isQuiet() ? QuietColour : style.getFontcolor(CaptionColour));
}
