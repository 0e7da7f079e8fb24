#include "html/view/containers/CollapseView.h"

#include <algorithm>

#include "event/ViewEvents.h"
#include "html/css/StyleCodes.h"
#include "markup/AttributeSet.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int CaptionDp = 48;
constexpr int SideDp = 12;
constexpr int ArrowDp = 5;  // half its width
constexpr unsigned LineColor = 0xFFDDDDDD;
}  // namespace

CollapseView::CollapseView(Element* of) : BlockView(of) {
    caption = getAttribute(AttrCaption);
    if (isEmpty(caption)) caption = getAttribute(AttrTitle);
    expanded_ = !attributes || attributes->getAttribute_Bool(AttrExpand, true);
}

EdgeSizes CollapseView::insets() const {
    EdgeSizes edges = BlockView::insets();
    edges.top += Utils::getPixelByDp(CaptionDp);
    return edges;
}

void CollapseView::foldChildren() {
    for (const JRef<View*>& child : children) {
        if (child->style.contains(ClosedFold) != expanded_) continue;
        if (expanded_) {
            child->style.remove(ClosedFold);
        } else {
            child->style.put(ClosedFold, "");
            child->removeFromSuperView();
        }
    }
}

SizeExt CollapseView::setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) {
    // Children may have come, or got a new style, since the block was closed.
    foldChildren();
    return BlockView::setSize(availableWidth, availableHeight, styleWidth, styleHeight);
}

void CollapseView::setExpanded(bool expanded) {
    if (expanded_ == expanded) return;
    expanded_ = expanded;
    foldChildren();
    markForLayout(true);
    onStyleChanged(true);
}

int CollapseView::handlePenUpEvent(PenUpEvent& event) {
    const RectExt area = GetClientRect();
    if (event.y >= area.y + Utils::getPixelByDp(CaptionDp)) return BlockView::handlePenUpEvent(event);
    setExpanded(!expanded_);
    return 1;
}

void CollapseView::paint(Graphics* graphics, const RectExt& area) {
    BlockView::paint(graphics, area);
    const unsigned color = textColor();
    const int side = Utils::getPixelByDp(SideDp), height = Utils::getPixelByDp(CaptionDp);
    const int half = Utils::getPixelByDp(ArrowDp);
    graphics->drawSingleLineString(textFont(), caption,
                                   {area.x + side, area.y, area.width - 3 * side - 2 * half, height}, color,
                                   AlignLeft, AlignMiddle);
    // Down while the block can be closed, to the right while it can be opened.
    const PointExt middle(area.x + area.width - side - half, area.y + height / 2);
    if (expanded_) {
        graphics->drawTriangle(color, {middle.x - half, middle.y - half / 2},
                               {middle.x + half, middle.y - half / 2}, {middle.x, middle.y + half / 2}, true,
                               color, 1);
    } else {
        graphics->drawTriangle(color, {middle.x - half / 2, middle.y - half},
                               {middle.x - half / 2, middle.y + half}, {middle.x + half / 2, middle.y}, true,
                               color, 1);
    }
    // Between captions and texts; a last line would stick out below a rounded card.
    if (expanded_) graphics->fillRectangle(LineColor, {area.x, area.y + height - 1, area.width, 1});
    if (followsAnother()) graphics->fillRectangle(LineColor, {area.x, area.y, area.width, 1});
}

bool CollapseView::followsAnother() const {
    const auto* around = dynamic_cast<const BlockView*>(parent);
    if (!around) return false;
    const View* before = nullptr;
    for (const JRef<View*>& sibling : around->children) {
        if (sibling.get() == this) break;
        if (sibling->isDisplayed()) before = sibling.get();
    }
    return dynamic_cast<const CollapseView*>(before);
}
