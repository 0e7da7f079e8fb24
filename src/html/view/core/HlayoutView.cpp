#include "html/view/core/HlayoutView.h"

#include "html/view/text/LabelView.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"

HlayoutView::HlayoutView(Element* of) : BlockView(of) {}

/// Children are sized as if each had the line for itself. If it is too short for all of them, those that take
/// more than half of it share what the others leave, but for pictures and what has a width of its own. What
/// is hardly wider than a letter is no room for them.
void HlayoutView::makeRoom(SizeList& sizes) const {
    const auto givesWay = [&](size_t i) {
        const View& child = *children[i];
        return sizes[i].width > rect.width / 2 && child.getTagType() != TagImg &&
               child.style.getStyleWidth(0) == SizeNotSet &&
               !(child.attributes && child.attributes->containsAttribute(AttrWidth));
    };
    int all = 0, others = 0;
    for (size_t i = 0; i < sizes.size(); ++i) {
        const int width = std::max(0, sizes[i].width);
        all += width;
        if (!givesWay(i)) others += width;
    }
    const bool isRoom = rect.width - others >= rect.width / 5;
    for (size_t i = 0; i < sizes.size() && all > rect.width && isRoom; ++i)
        if (givesWay(i)) sizes[i].width = SizeFillRest;
}

void HlayoutView::Layout(SizeList& sizes) {
    makeRoom(sizes);
    int used = 0, filling = 0;
    for (const SizeExt& size : sizes) {
        if (size.width == SizeFillRest) {
            ++filling;
        } else {
            used += size.width;
        }
    }
    int rest = std::max(0, rect.width - used), x = 0, end = 0, height = 0;
    for (size_t i = 0; i < children.size(); ++i) {
        View& child = *children[i];
        if (sizes[i].width == SizeFillRest) {
            const int share = rest / filling--;
            rest -= share;
            sizes[i] = resetSize(children[i], share);
        }
        child.rect.x = x + child.marginLeft;
        child.rect.y = 0;
        x += sizes[i].width;
        if (sizes[i].width > 0) end = x - LabelView::blankAfter(child);
        height = std::max(height, sizes[i].height);
    }
    reline(0, static_cast<int>(children.size()), sizes, end, height);
    contentWidth = std::max(rect.width, x);
    LayoutY(height);
}
