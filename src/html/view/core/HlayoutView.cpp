#include "html/view/core/HlayoutView.h"

#include <algorithm>
#include <functional>

#include "html/view/text/LabelView.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlIds.h"

namespace {
int widthOfLongestWord(View& view) {
    if (!view.isDisplayed()) return 0;
    if (const LabelView* text = LabelView::of(view)) return text->widthOfLongestWord();
    int widest = 0;
    if (const auto* block = dynamic_cast<BlockView*>(&view))
        for (const JRef<View*>& child : block->children)
            widest = std::max(widest, widthOfLongestWord(*child));
    return widest;
}
}  // namespace

HlayoutView::HlayoutView(Element* of) : BlockView(of) {}

/// Whether no word of what fills the line would break in that share of it.
bool HlayoutView::isEnough(int share, const SizeList& sizes) {
    if (share >= rect.width / 3) return true;
    for (size_t i = 0; i < sizes.size(); ++i) {
        if (sizes[i].width != SizeFillRest) continue;
        resetSize(children[i], share);
        if (widthOfLongestWord(*children[i]) > share) return false;
    }
    return true;
}

/// Children are sized as if each had the line for itself. If it is too short for all of them, the widest
/// share what the others leave: as few as will do with a fifth of the line for each. Pictures and what has a
/// width of its own keep it, and empty blocks that fill the line are no more than the room that is left.
void HlayoutView::makeRoom(SizeList& sizes) {
    int rest = rect.width, filling = 0;
    std::vector<SizeExt*> widestFirst, spacers;
    for (size_t i = 0; i < sizes.size(); ++i) {
        const View& child = *children[i];
        if (sizes[i].width == SizeFillRest) {
            const bool isSpacer = HtmlConst::isContainer(child.getTagType()) && !child.hasViewsBelow();
            isSpacer ? spacers.push_back(&sizes[i]) : void(++filling);
        }
        if (sizes[i].width <= 0) continue;
        rest -= sizes[i].width;
        if (child.getTagType() != TagImg && child.style.getStyleWidth(0) == SizeNotSet &&
            !(child.attributes && child.attributes->containsAttribute(AttrWidth)))
            widestFirst.push_back(&sizes[i]);
    }
    if (filling == 0 && rest >= 0) return;
    const int had = rest > 0 ? rest / (filling + int(spacers.size())) : 0;  // by each that fills the line
    if (rest > 0 && isEnough(had, sizes)) return;
    std::ranges::stable_sort(widestFirst, std::greater(), [](const SizeExt* size) { return size->width; });
    for (const int part : {3, 5}) {
        int shared = rest;
        for (size_t count = 1; count <= widestFirst.size(); ++count) {
            shared += widestFirst[count - 1]->width;
            const int sharing = int(count) + filling;
            // Something short has no room to give.
            if (shared < sharing * rect.width / part || shared < sharing * had * 6 / 5) continue;
            for (size_t i = 0; i < count; ++i) widestFirst[i]->width = SizeFillRest;
            for (SizeExt* spacer : spacers) *spacer = {0, 0};
            return;
        }
    }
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
        if (sizes[i].width == 0) child.rect.width = 0;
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
