#include "html/view/bars/PopPageTitleBarView.h"

#include "html/HtmlPage.h"
#include "html/css/SkinManager.h"
#include "html/css/SkinStyle.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/Element.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/utils/Sizes.h"
#include "platform/views/CALayer.h"

using Utils::getPixelByDp;

namespace {
constexpr int BarHeightDp = 46;
constexpr int IndentDp = 16;
}  // namespace

PopPageTitleBarView::PopPageTitleBarView(Element* of) : View(of) {
    text_ = of->getText();
    if (isEmpty(text_)) text_ = newString(" ");
}

void PopPageTitleBarView::loadSkinStyle() {
    skin = SkinStyle::find(*this, SkinPopMenu);
    borderRadius = skin ? skin->style.getBorderRadius(Palette::CardRadius, true) : Palette::CardRadius;
    if (!skin) return;
    SkinStyle::copy(*skin, {"title-background-color", "title-color"}, styleMap);
}

void PopPageTitleBarView::initCssProperties() {
    backgroundColor = style.getTitleBackgroundColor(Palette::Surface);
    fontColor = style.getTitleColor(backgroundColor == Palette::Surface ? Palette::Text : Palette::OnAccent);
    font = ResMng::getFont(style.getFontStyle(0) | style.getFontWeight(FontBold),
                           style.getFontsize(Palette::TitleSize, true));
}

SizeExt PopPageTitleBarView::setSize(int, int, int, int) {
    const HtmlPage* page = getPage();
    rect.width = page && page->isPopup ? page->rect.width : 0;
    rect.height = getPixelByDp(BarHeightDp);
    return {rect.width, rect.height};
}

/// A page with this title is one of the client's dialogs, and has their corners.
void PopPageTitleBarView::createSysView() {
    View::createSysView();
    const HtmlPage* page = getPage();
    if (!page || !page->isPopup || !page->nativeView) return;
    page->nativeView->layer()->setCornerRadius(borderRadius);
    page->nativeView->setClipsToBounds(true);
}

void PopPageTitleBarView::paint(Graphics* graphics, const RectExt& area) {
    const int indent = getPixelByDp(IndentDp), hairline = getPixelByDp(1);
    graphics->fillRectangle(backgroundColor, area);
    graphics->fillRectangle(Palette::Separator,
                            {area.x, area.y + area.height - hairline, area.width, hairline});
    const RectExt room(area.x + indent, area.y, area.width - 2 * indent, area.height);
    const bool fits = font->measureTextWidth(text_, 0, text_->NSLength()) <= room.width;
    graphics->drawSingleLineString(font, text_, room, fontColor, fits ? AlignCenter : AlignLeft, AlignMiddle);
}
