#include "html/view/containers/RContainerView.h"

#include "markup/HtmlIds.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int CornerDp = 4;
constexpr int LineDp = 1;
}  // namespace

RContainerView::RContainerView(Element* of) : DivView(of) {}

void RContainerView::initCssProperties() {
    DivView::initCssProperties();
    if (!style.contains("border-radius")) borderRadius = Utils::getPixelByDp(CornerDp);
    if (!style.contains("border-size")) borderSize = Utils::getPixelByDp(LineDp);
    backgroundColor = style.getBackgroundColor(0xFFFFFFFF);
}

void RContainerView::paint(Graphics* graphics, const RectExt& area) {
    DivView::paint(graphics, area);
    const int thickness = Utils::getPixelByDp(LineDp);
    bool isFirst = true;
    for (const JRef<View*>& child : children) {
        if (child->getTagType() != TagRr || !child->isDisplayed()) continue;
        const RectExt line(area.x + borderLeft(), area.y + child->rect.y,
                           area.width - borderLeft() - borderRight(), thickness);
        if (!isFirst) graphics->fillRectangle(borderColor, line);
        isFirst = false;
    }
}
