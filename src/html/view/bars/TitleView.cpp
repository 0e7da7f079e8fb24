#include "html/view/bars/TitleView.h"

#include "html/HtmlPage.h"
#include "html/view/bars/FittedTitle.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int BarHeightDp = 48;
constexpr int SideDp = 12;
constexpr int TextSizeDp = 20;

JRef<String*> textIn(const Element& element) {
    const JRef<String*> own = element.getAttribute(AttrValue);
    return isEmpty(own) ? element.getText() : own;
}
}  // namespace

TitleView::TitleView(Element* of) : View(of) {
    isShown_ = !getAttribute(AttrShow)->equalsIgnoreCase("false");
    HtmlPage* page = getPage();
    if (!page || !of) return;
    page->titleView = this;
    const JRef<String*> text = textIn(*of);
    if (!isEmpty(text)) page->setName(text);
}

void TitleView::loadSkinStyle() {
    copySkinStyle(TagTitle);
}

void TitleView::initCssProperties() {
    backgroundColor = style.getBackgroundColor(0);
    fontColor =
        style.getFontcolor(attributes ? attributes->getAttribute_Color(AttrColor, 0xFFFFFFFF) : 0xFFFFFFFF);
    font = ResMng::getFont(FontBold, style.getFontsize(TextSizeDp, false));
}

SizeExt TitleView::setSize(int availableWidth, int, int, int styleHeight) {
    int height = styleHeight > SizeNotSet ? styleHeight : Utils::getPixelByDp(BarHeightDp);
    if (!isShown_) height = 0;
    rect.width = availableWidth;
    rect.height = height;
    return {rect.width, rect.height};
}

void TitleView::createSysView() {
    if (isShown_) View::createSysView();
}

void TitleView::paint(Graphics* graphics, const RectExt& area) {
    graphics->fillRectangle(backgroundColor, area);
    const HtmlPage* page = getPage();
    if (!page || isEmpty(page->getName())) return;
    const int side = Utils::getPixelByDp(SideDp);
    const RectExt between(area.x + side, area.y, area.width - 2 * side, area.height);
    graphics->drawSingleLineString(font, fittedTitle(page->getName(), *font, between.width), between,
                                   fontColor, AlignCenter, AlignMiddle);
}
