#include "html/view/text/ListTextView.h"

#include "markup/HtmlIds.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int MarkDp = 24;
}  // namespace

EdgeSizes LiView::insets() const {
    EdgeSizes edges = BlockView::insets();
    edges.left += Utils::getPixelByDp(MarkDp);
    return edges;
}

std::string LiView::mark() const {
    const auto* list = dynamic_cast<const BlockView*>(parent);
    if (!list || list->getTagType() != TagOl) return "\u2022";
    int number = 0;
    for (const JRef<View*>& line : list->children) {
        if (line->getTagType() == TagLi) ++number;
        if (line.get() == this) break;
    }
    return std::to_string(number) + ".";
}

void LiView::paint(Graphics* graphics, const RectExt& area) {
    BlockView::paint(graphics, area);
    const JRef<Font*> face = textFont();
    const int column = Utils::getPixelByDp(MarkDp), gap = column / 4;
    graphics->drawSingleLineString(
        face, newString(mark()), {area.x + paddingLeft, area.y + paddingTop, column - gap, face->getHeight()},
        textColor(), AlignRight, AlignTop);
}
