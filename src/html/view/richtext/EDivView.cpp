#include "html/view/richtext/EDivView.h"

#include "html/view/text/LabelView.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "os/utils/Sizes.h"

EDivView::EDivView(Element* of) : DivView(of) {}

void EDivView::loadSkinStyle() {
    copySkinStyle(TagDiv);
    copySkinStyle(TagEdiv);
}

int EDivView::innerBound(const char* key, int frame) const {
    const int base = parent ? parent->rect.width : 0;
    return Utils::getSize(style.get(key), Global::getGlobal()->isNewApp(), isDefaultDp(), base) - frame;
}

SizeExt EDivView::setchildSize(const JRef<View*>& child, int, int height) {
    return DivView::setchildSize(child, childRoom_, height);
}

int EDivView::widestLine(int width) {
    rect.width = childRoom_ = width;
    const SizeList sizes = sizeChildren(width, SizeNotSet);
    int widest = 0, line = 0;
    for (size_t i = 0; i < children.size(); ++i) {
        if (!children[i]->isDisplayed()) continue;
        if (children[i]->getTagType() == TagBr) {
            line = 0;
            continue;
        }
        const auto* text = dynamic_cast<LabelView*>(children[i].get());
        const int blank = text && line > 0 ? text->blankBefore() : 0;
        const int own = sizes[i].width == SizeFillRest ? width - line : sizes[i].width;
        line = line + blank + own > width ? own : line + blank + own;
        widest = std::max(widest, line);
    }
    return widest;
}

SizeExt EDivView::setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) {
    const Offer offer{availableWidth, availableHeight, styleWidth, styleHeight};
    const bool isMarked = getIsNeedLayout() || getIsNeedLayoutSubViews() || isSomeChildNeedLayout();
    if (std::exchange(offer_, offer) == offer && !isMarked) return {rect.width, rect.height};
    // A badge is gone once its number is, unless it has a size of its own.
    const bool hasOwnWidth = styleWidth >= 0 || innerBound("min-width", 0) >= 1;
    const auto isShown = [&](const JRef<View*>& child) {
        const bool isEmptied = child->getTagType() == TagText && isEmpty(child->value) && !hasOwnWidth;
        return child->isDisplayed() && !isEmptiedInline(*child) && !isEmptied;
    };
    if (std::ranges::none_of(children, isShown)) {
        rect.width = rect.height = 0;
        clearLayoutMarks();
        return {};
    }

    const EdgeSizes edges = insets();
    const int frame = edges.left + edges.right;
    const int room = (styleWidth >= 0 ? styleWidth : availableWidth) - frame;
    const int least = innerBound("min-width", frame), most = innerBound("max-width", frame);
    const int widest = room >= 1 && styleHeight != 0 ? widestLine(room) : 0;
    int width = widest >= 1 ? widest : room;
    childRoom_ = most >= 1 ? std::min(most, room) : room;
    if (least >= 1 && least > widest) {
        width = childRoom_ = least;
    } else if (most >= 1 && widest > most) {
        width = most;
    }
    // Children that have been sized in this room already keep their layout.
    setIsNeedLayoutSubViews(false);
    setIsNeedLayout(true);
    DivView::setSize(availableWidth, availableHeight, std::max(0, width + frame), styleHeight);
    if (styleWidth >= 0) rect.width = styleWidth;
    return {rect.width, rect.height};
}

void EDivView::layoutAgain() {
    if (offer_ == Offer()) return;
    setIsNeedLayout(true);
    setSize(offer_.availableWidth, offer_.availableHeight, offer_.styleWidth, offer_.styleHeight);
    updateContentSize();
    moveChildsToNewPosition();
    redrawSelf();
}
