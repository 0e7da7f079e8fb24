#include "html/view/core/HlayoutView.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "html/view/text/LabelView.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlIds.h"

HlayoutView::HlayoutView(Element* of) : BlockView(of) {}

/// Children are sized as if each had the line for itself. If it is too short for all of them, the widest
/// share what the others leave: as few as will do with what each holds, or a third or fifth of the line for
/// it, or at least with room for its words. Pictures and what has a width of its own keep it, and empty
/// blocks that fill the line are no more than the room that is left.
void HlayoutView::makeRoom(SizeList& sizes) {
    int rest = rect.width;
    std::vector<Need> filling, widestFirst;
    std::vector<size_t> spacers;
    for (size_t i = 0; i < sizes.size(); ++i) {
        const View& child = *children[i];
        if (sizes[i].width == SizeFillRest) {
            const bool isSpacer = HtmlConst::isContainer(child.getTagType()) && !child.hasViewsBelow();
            isSpacer ? spacers.push_back(i) : filling.push_back({i, rect.width});
        }
        if (sizes[i].width <= 0) continue;
        rest -= sizes[i].width;
        if (child.getTagType() != TagImg && child.style.getStyleWidth(0) == SizeNotSet &&
            !(child.attributes && child.attributes->containsAttribute(AttrWidth)))
            widestFirst.push_back({i, sizes[i].width});
    }
    if (widestFirst.empty() || (filling.empty() && rest >= 0)) return;
    // What each has that fills the line. With a third of it nobody looks closer.
    const int had = rest > 0 ? rest / int(filling.size() + spacers.size()) : 0;
    if (rest > 0 && had >= rect.width / 3) return;
    for (const Need& need : filling) resetSize(children[need.child], rect.width);
    setNeeds(filling, widestFirst);
    constexpr int ofShortText = 72;  // pixels; what is no longer stays in one line if it can
    const auto leastOf = [](const Need& need, int fairPart) {
        return std::max(need.least, std::min(need.used, fairPart));
    };
    if (rest > 0 &&
        std::ranges::all_of(filling, [&](const Need& need) { return leastOf(need, ofShortText) <= had; }))
        return;
    const auto share = [&](int room, std::vector<Need> among, int fairPart) {
        int sum = 0;
        for (Need& need : among) sum += need.least = leastOf(need, fairPart);
        if (sum > room) return false;
        shareOut(room, among, sizes);
        for (const size_t i : spacers) sizes[i] = {0, 0};
        return true;
    };

    std::ranges::stable_sort(widestFirst, std::greater(), &Need::most);
    std::vector<Need> sharing;
    int shared = 0;
    const auto shareWith = [&](int fairPart) {
        sharing = filling;
        shared = rest;
        for (const Need& next : widestFirst) {
            sharing.push_back(next);
            shared += next.most;
            if (share(shared, sharing, fairPart)) return true;
        }
        return false;
    };
    for (const int fairPart : {rect.width / 3, std::max(rect.width / 5, ofShortText), 0})
        if (shareWith(fairPart)) return;
    // Too many words for the line: they break as far as the numbers need it, or else all of them do.
    for (const Whole whole : {Whole::ShortWords, Whole::Signs}) {
        setNeeds(filling, widestFirst, whole);
        if (shareWith(0)) return;
    }
    constexpr int ofLetters = 20;  // pixels
    for (Need& need : sharing) need.most = std::exchange(need.least, 0);
    if (shared >= ofLetters * int(sharing.size())) shareOut(shared, sharing, sizes);
}

/// Blocks that fill the line by themselves need equal parts: they may be the columns of several rows.
void HlayoutView::setNeeds(std::vector<Need>& filling, std::vector<Need>& others, Whole whole) {
    const auto isColumn = [this](const Need& need) {
        return need.most == rect.width && HtmlConst::isContainer(children[need.child]->getTagType());
    };
    Need widest{0, rect.width};
    for (std::vector<Need>* needs : {&filling, &others}) {
        for (Need& need : *needs) {
            need.used = std::min(usedWidthOf(*children[need.child]), need.most);
            need.least = std::min(leastWidthOf(*children[need.child], whole), need.most);
            if (!isColumn(need)) continue;
            widest.least = std::max(widest.least, need.least);
            widest.used = std::max(widest.used, need.used);
        }
    }
    for (std::vector<Need>* needs : {&filling, &others})
        for (Need& need : *needs)
            if (isColumn(need)) need = {need.child, need.most, widest.least, widest.used};
}

/// Equal shares, but for what needs more or less.
void HlayoutView::shareOut(int room, const std::vector<Need>& among, SizeList& sizes) {
    const auto sumAt = [&among](int share) {
        int sum = 0;
        for (const Need& need : among) sum += std::clamp(share, need.least, need.most);
        return sum;
    };
    int share = 0;
    while (share < room && sumAt(share + 1) <= room) ++share;
    int left = room - sumAt(share);  // by rounding
    for (const Need& need : among) {
        int width = std::clamp(share, need.least, need.most);
        if (left > 0 && width == share && width < need.most) ++width, --left;
        sizes[need.child] = resetSize(children[need.child], width);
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
