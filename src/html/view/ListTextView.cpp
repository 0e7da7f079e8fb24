#include "html/view/ListTextView.h"

#include "html/HtmlPage.h"
#include "html/view/LabelView.h"
#include "html/view/TextStyle.h"
#include "markup/Element.h"
#include "os/Font.h"
#include "os/Graphics.h"
#include "os/ResMng.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int MarkDp = 24;
constexpr unsigned DefaultColor = 0xFF333333;
}  // namespace

void LiView::setParent(View* newParent) {
    BlockView::setParent(newParent);
    const JRef<String*> text = getAttribute(AttrValue);
    if (isEmpty(text)) return;
    // The parser keeps the text with the element; here it is a run like any other, outside the document.
    const JRef<Element*> run = new Element(element->getDocument(), element.get(), 0, 0);
    run->tagId = TagText;
    run->attributes->setAttribute(AttrValue, text);
    addChild(new LabelView(run.get()), true);
}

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
    const TextStyle& text = textStyle();
    const JRef<Font*> face =
        ResMng::getFont(0, text.fontSize > 0 ? text.fontSize : style.getFontsize(20, false));
    const int column = Utils::getPixelByDp(MarkDp), gap = column / 4;
    graphics->drawSingleLineString(
        face, newString(mark()), {area.x + paddingLeft, area.y + paddingTop, column - gap, face->getHeight()},
        text.color ? text.color : DefaultColor, AlignRight, AlignTop);
}
