#include "html/view/files/SkimView.h"

#include "html/view/files/OpenFileView.h"
#include "markup/HtmlIds.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/Sizes.h"

using Utils::getPixelByDp;

namespace {
constexpr int ButtonDp = 80, WithPathDp = 240, HeightDp = 40, RadiusDp = 6;
constexpr unsigned Black = 0xFF000000, BoxTop = 0xFFD6D6D6, BoxBottom = 0xFFC4C4C4;
}  // namespace

SkimView::SkimView(Element* of) : View(of), file_(getAttribute(AttrSrc)) {
    parseBaseAttribute();
}

int SkimView::getPreferredSpan(int axis) {
    if (axis == 0) return getPixelByDp(isEmpty(file_) ? ButtonDp : WithPathDp);
    return axis == 1 ? getPixelByDp(HeightDp) : 0;
}

SizeExt SkimView::setSize(int, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth > SizeNotSet ? styleWidth : getPreferredSpan(0);
    rect.height = styleHeight > SizeNotSet ? styleHeight : getPreferredSpan(1);
    return {rect.width, rect.height};
}

int SkimView::buttonWidth() const {
    if (isEmpty(file_)) return rect.width;
    return rect.width < getPixelByDp(ButtonDp + WithPathDp) ? rect.width / 3 : getPixelByDp(ButtonDp);
}

void SkimView::paint(Graphics* graphics, const RectExt& area) {
    const RectExt box(area.x, area.y, area.width - buttonWidth(), area.height);
    const RectExt button(box.x + box.width, area.y, buttonWidth(), area.height);
    if (const JRef<ImageExt*> own = getCSSBGImage()) {
        graphics->drawImage(own, button);
    } else {
        graphics->drawRoundRect(Palette::Border, button, getPixelByDp(RadiusDp),
                                isPressed() ? Palette::Border : Palette::AccentTint, 1);
    }
    graphics->drawSingleLineString(getCSSFont(), getAttribute(AttrValue), button, style.getFontcolor(Black),
                                   AlignCenter, AlignMiddle);
    if (box.width > 0) paintPath(*graphics, box);
}

void SkimView::paintPath(Graphics& graphics, const RectExt& box) {
    const unsigned fill = style.getBackgroundColor(0);
    const bool hasFill = fill >> 24 != 0;
    graphics.setClip(box, getPixelByDp(RadiusDp));
    graphics.fillGradienRectangle(hasFill ? fill : BoxTop, hasFill ? fill : BoxBottom, box, FillTopToBottom);
    const int gap = getPixelByDp(Palette::Gap);
    graphics.drawSingleLineString(getCSSFont(), file_, {box.x + gap, box.y, box.width - 2 * gap, box.height},
                                  style.getFontcolor(Black), AlignLeft, AlignMiddle);
    graphics.setClip();
}

int SkimView::partAt(PointExt point) {
    return point.x >= rect.width - buttonWidth() ? WholeView : NoPart;
}

void SkimView::onTap(int) {
    HtmlPage* page = getPage();
    if (!page) return;
    OpenFileView::open(*page, isEmpty(file_)
                                  ? OpenFileView::getSkimFileSelectorXml(newString(OpenFileView::RootToken))
                                  : OpenFileView::getFileBrowserXml(page->getUrlPath(file_->trim())));
}
