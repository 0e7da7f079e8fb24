#include "html/view/text/ListTextView.h"

#include "markup/HtmlIds.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int MarkDp = 24;
constexpr int GapDp = 6;
}  // namespace

EdgeSizes LiView::insets() const {
    EdgeSizes edges = BlockView::insets();
    edges.left += markColumnWidth();
    return edges;
}

const BlockView* LiView::numberedList() const {
    return parent && parent->getTagType() == TagOl ? dynamic_cast<const BlockView*>(parent) : nullptr;
}

int LiView::markColumnWidth() const {
    const BlockView* list = numberedList();
    const JRef<String*> widest = newString(list ? std::to_string(list->children.size()) + "." : mark());
    const int needed = textFont()->measureTextWidth(widest, 0, widest->NSLength());
    return std::max(Utils::getPixelByDp(MarkDp), needed + Utils::getPixelByDp(GapDp));
}

std::string LiView::mark() const {
    const BlockView* list = numberedList();
    if (!list) return "\u2022";
    int number = 0;
    for (const JRef<View*>& line : list->children) {
        if (line->getTagType() == TagLi && line->isDisplayed()) ++number;
        if (line.get() == this) break;
    }
    return std::to_string(number) + ".";
}

void LiView::paint(Graphics* graphics, const RectExt& area) {
    BlockView::paint(graphics, area);
    const JRef<Font*> face = textFont();
    const int column = markColumnWidth(), gap = Utils::getPixelByDp(GapDp);
    graphics->drawSingleLineString(
        face, newString(mark()), {area.x + paddingLeft, area.y + paddingTop, column - gap, face->getHeight()},
        textColor(), AlignRight, AlignTop);
}
