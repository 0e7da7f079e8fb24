#include "html/view/containers/CollapseView.h"

#include <algorithm>

#include "event/ViewEvents.h"
#include "html/css/StyleCodes.h"
#include "html/view/text/WrappedText.h"
#include "markup/AttributeSet.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int CaptionDp = 48;  // at least
constexpr int SideDp = 12;
constexpr int GapDp = 8;    // above and below several lines
constexpr int ArrowDp = 5;  // half its width
constexpr unsigned LineColor = 0xFFDDDDDD;

/// What the arrow leaves of a row.
int captionWidth(int width) {
    return width - 3 * Utils::getPixelByDp(SideDp) - 2 * Utils::getPixelByDp(ArrowDp);
}
}  // namespace

CollapseView::CollapseView(Element* of) : BlockView(of) {
    caption = getAttribute(AttrCaption);
    if (isEmpty(caption)) caption = getAttribute(AttrTitle);
    expanded_ = !attributes || attributes->getAttribute_Bool(AttrExpand, true);
}

EdgeSizes CollapseView::insets() const {
    EdgeSizes edges = BlockView::insets();
    edges.top += captionHeight_;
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

void CollapseView::wrapCaption(int width) {
    const JRef<Font*> font = textFont();
    const int room = captionWidth(width);
    const WrappedText lines = WrappedText::of(*font, utf16(caption), room, room);
    captionLines_ = lines.text;
    captionHeight_ = std::max(Utils::getPixelByDp(CaptionDp),
                              lines.lineCount * font->getHeight() + 2 * Utils::getPixelByDp(GapDp));
}

SizeExt CollapseView::setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) {
    // Children may have come, or got a new style, since the block was closed.
    foldChildren();
    wrapCaption(styleWidth >= 0 ? styleWidth : availableWidth);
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
    if (event.y >= area.y + captionHeight_) return BlockView::handlePenUpEvent(event);
    setExpanded(!expanded_);
    return 1;
}

void CollapseView::paint(Graphics* graphics, const RectExt& area) {
    BlockView::paint(graphics, area);
    const unsigned color = textColor();
    const int side = Utils::getPixelByDp(SideDp), height = captionHeight_;
    const int half = Utils::getPixelByDp(ArrowDp);
    graphics->drawString(textFont(), captionLines_, 0, static_cast<int>(captionLines_.size()),
                         {area.x + side, area.y, captionWidth(area.width), height}, color,
                         AlignLeft | AlignMiddle);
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
