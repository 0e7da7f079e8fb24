#include "html/view/text/HRuleView.h"

#include "markup/AttributeSet.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"

HRuleView::HRuleView(Element* of) : View(of) {}

SizeExt HRuleView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    int thickness = attributes ? attributes->getAttribute_Int(AttrSize, 0) : 0;
    if (thickness <= 0) thickness = Utils::getPixelByDp(1);
    rect.width = styleWidth > 0 ? styleWidth : availableWidth;
    rect.height = styleHeight > 0 ? styleHeight : thickness;
    return {rect.width, rect.height};
}

void HRuleView::createSysView() {
    if (sysView || (parent && !parent->paintsChildren())) View::createSysView();
}

void HRuleView::paint(Graphics* graphics, const RectExt& area) {
    const unsigned own = attributes ? attributes->getAttribute_Color(AttrColor, 0xFFAAAAAA) : 0xFFAAAAAA;
    graphics->fillRectangle(style.getFontcolor(own), area);
}
