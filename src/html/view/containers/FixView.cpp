#include "html/view/containers/FixView.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/css/MyStyle.h"
#include "html/view/core/MarkupFragment.h"
#include "markup/HtmlIds.h"
#include "os/utils/Colours.h"
#include "view/window/WinManagerModule.h"

namespace {
/// Where a block of this size stands between two sides, of which the first one beats the second.
int placeBetween(bool hasNear, int near, bool hasFar, int far, int size, int room) {
    if (hasNear) return near;
    return hasFar ? room - far - size : (room - size) / 2;
}
}  // namespace

bool FixView::isInFixset() const {
    return parent && parent->getTagType() == TagFixset;
}

SizeExt FixView::setSize(int availableWidth, int availableHeight, int, int) {
    if (!isDisplayed() || !isInFixset()) {
        rect = {};
        return {0, 0};
    }
    const HtmlPage* page = getPage();
    const int pageWidth = page ? page->rect.width : availableWidth;
    const int pageHeight = page ? page->rect.height : availableHeight;
    bool hasLeft = false, hasTop = false, hasRight = false, hasBottom = false;
    const int left = style.getAbsoluteValue(DirectionLeft, pageWidth, hasLeft, 0);
    const int top = style.getAbsoluteValue(DirectionTop, pageHeight, hasTop, 0);
    const int right = style.getAbsoluteValue(DirectionRight, pageWidth, hasRight, 0);
    const int bottom = style.getAbsoluteValue(DirectionBottom, pageHeight, hasBottom, 0);

    int width = pageWidth - left - right, height = pageHeight - top - bottom;
    const int styleWidth = style.getStyleWidth(pageWidth), styleHeight = style.getStyleHeight(pageHeight);
    if (styleWidth >= 0) width = std::min(width, styleWidth);
    if (styleHeight >= 0) height = std::min(height, styleHeight);
    const int setHeight = styleHeight >= 0 ? height : SizeNotSet;
    DivView::setSize(width, height, styleWidth >= 0 ? width : SizeNotSet, setHeight);
    if (styleWidth < 0) {
        // As wide as what it holds; laid out once more, so that lines are aligned within that.
        int widest = 0;
        for (const JRef<View*>& child : children) {
            if (!child->isDisplayed() || isEmptiedInline(*child)) continue;
            widest = std::max(widest, child->rect.x + child->rect.width + child->marginRight);
        }
        width = std::min(width, widest + insets().right);
        DivView::setSize(width, height, width, setHeight);
    }
    rect.setLocation({placeBetween(hasLeft, left, hasRight, right, rect.width, pageWidth),
                      placeBetween(hasTop, top, hasBottom, bottom, rect.height, pageHeight)});
    return {rect.width, rect.height};
}

std::shared_ptr<UIView> FixView::parentSysView() {
    HtmlPage* page = getPage();
    return page ? page->getSysView() : nullptr;
}

void FixView::createSysView() {
    if (isInFixset()) DivView::createSysView();
}

void FixView::initCssProperties() {
    if (hasLandscapeStyle()) dropOppositeSides();
    DivView::initCssProperties();
    const auto alpha = static_cast<unsigned>(float(backgroundColor >> 24) * style.getBackgroundOpacity(1));
    backgroundColor = MAKE_RGB_BY_COLORREF(backgroundColor, alpha);
}

void FixView::setInnerHtml(const JRef<String*>& markup) {
    DivView::setInnerHtml(MarkupFragment::stretchInside(markup, "fix"));
}

void FixView::resetAllAttrsAndStyle(bool force) {
    DivView::resetAllAttrsAndStyle(force);
    if (force) dropOppositeSides();
}

void FixView::dropOppositeSides() {
    const WinManagerModule* windows = WinManagerModule::instance();
    if (!windows || !windows->getIsUIInterfaceOrientationLands()) return;
    const HtmlPage* page = getPage();
    StyleMap landscape = MyStyle::parseDeclarations(getAttribute(AttrLandstyle));
    if (page && page->styleSheet)
        landscape.add(page->styleSheet->matchClasses(*element, getAttribute(AttrLandclass)));
    landscape.add(scriptStyles);
    constexpr std::pair<const char*, const char*> opposites[] = {
        {"left", "right"}, {"right", "left"}, {"top", "bottom"}, {"bottom", "top"}};
    for (const auto& [side, opposite] : opposites) {
        if (!landscape.contains(side) || landscape.contains(opposite)) continue;
        styleMap.remove(std::string_view(opposite));
    }
    style = CSSTable(MyStyle::layered(styleMap, scriptStyles));
}
