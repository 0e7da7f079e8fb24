#include "html/view/bars/PopPageTitleBarView.h"

#include "html/HtmlPage.h"
#include "html/css/SkinManager.h"
#include "html/css/SkinStyle.h"
#include "markup/Element.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"

using Utils::getPixelByDp;

namespace {
constexpr int BarHeightDp = 46;
constexpr int TabHeightDp = 42;
constexpr int TabLeftDp = 24;
constexpr int TabPaddingDp = 28;
}  // namespace

PopPageTitleBarView::PopPageTitleBarView(Element* of) : View(of) {
    const Element* run = of->getElement(0);
    text_ = run ? run->getAttributes()->getAttribute_Str(AttrValue, " ") : newString(" ");
}

void PopPageTitleBarView::loadSkinStyle() {
    skin = SkinStyle::find(*this, SkinPopMenu);
    if (!skin) return;
    SkinStyle::copy(*skin, {"title-background-color", "title-color"}, styleMap);
    borderRadius = skin->style.getBorderRadius(0, false);
}

void PopPageTitleBarView::setParent(View* newParent) {
    View::setParent(newParent);
    onCssChangedNoRedraw();
}

void PopPageTitleBarView::onCssChangedNoRedraw() {
    backgroundColor = style.getTitleBackgroundColor(0xFF3B3B3B);
    fontColor = style.getTitleColor(0xFFFFFFFF);
    font = ResMng::getFont(style.getFontStyle(0) | style.getFontWeight(0), style.getFontsize(20, false));
}

SizeExt PopPageTitleBarView::setSize(int, int, int, int) {
    const HtmlPage* page = getPage();
    rect.width = page && page->isPopup ? page->rect.width : 0;
    rect.height = getPixelByDp(BarHeightDp);
    return {rect.width, rect.height};
}

void PopPageTitleBarView::paint(Graphics* graphics, const RectExt& area) {
    const int textWidth = font->measureTextWidth(text_, 0, text_->NSLength());
    const int height = std::max(getPixelByDp(TabHeightDp), font->getHeight());
    const int x = area.x + getPixelByDp(TabLeftDp), padding = getPixelByDp(TabPaddingDp);
    // The upper corners lie above the bar, so that only the lower ones are seen rounded.
    const RectExt tab(x, area.y - height / 2, textWidth + 2 * padding, height + height / 2);
    graphics->drawRoundRect(backgroundColor, tab, borderRadius, backgroundColor, 1);
    graphics->drawSingleLineString(font, text_, {x + padding, area.y, textWidth + padding, height}, fontColor,
                                   AlignLeft, AlignMiddle);
}
