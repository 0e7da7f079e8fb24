// The layout of blocks: children stand side by side in lines, as many as fit, and lines under each other.
#include <algorithm>

#include "html/HtmlPage.h"
#include "html/css/StyleData.h"
#include "html/view/core/BlockView.h"
#include "html/view/text/LabelView.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"

namespace {
constexpr int HighestContent = 100'000'000;  // pixels; what lies further down stands on top of each other

bool isSet(int size) {
    return size > SizeNotSet;
}

/// The "width" or "height" attribute where the style says nothing.
int attributeSize(const View& child, int attributeId, int base) {
    const JRef<AttributeLength*> length = child.attributes && child.attributes->containsAttribute(attributeId)
                                              ? child.attributes->getAttribute_Length(attributeId)
                                              : nullptr;
    if (!length) return SizeNotSet;
    if (length->percent) return isSet(base) ? limitedLength(double(base) * length->value / 100) : SizeNotSet;
    return length->value > 0 || length->value == SizeFillRest ? length->value : SizeNotSet;
}
}  // namespace

EdgeSizes BlockView::insets() const {
    return {paddingTop, paddingRight, paddingBottom, paddingLeft};
}

SizeExt BlockView::setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) {
    const GivenSizes given{availableWidth, availableHeight, styleWidth, styleHeight};
    if (isLaidOut_ && given == given_ && !getIsNeedLayout() && !getIsNeedLayoutSubViews() &&
        !isSomeChildNeedLayout()) {
        return {rect.width, rect.height};
    }
    given_ = given;
    isLaidOut_ = true;

    if (style.box().hasPercentPadding) getPadding();
    const EdgeSizes edges = insets();
    const int outerWidth = isSet(styleWidth) && styleWidth != SizeFillRest ? styleWidth : availableWidth;
    const int innerWidth = outerWidth - edges.left - edges.right;
    const int innerHeight = isSet(styleHeight) ? std::max(0, styleHeight - edges.top - edges.bottom) : 0;
    hasFixedHeight_ = isSet(styleHeight);
    rect.width = std::max(0, innerWidth);
    rect.height = innerHeight;
    contentWidth = rect.width;
    contentHeight = innerHeight;
    if (innerWidth >= 1 && styleHeight != 0) {
        SizeList sizes = sizeChildren(innerWidth, innerHeight > 0 ? innerHeight : SizeNotSet);
        Layout(sizes);
        if (edges.left || edges.top) {
            for (const JRef<View*>& child : children) {
                child->rect.x += edges.left;
                child->rect.y += edges.top;
            }
        }
    } else {
        for (const JRef<View*>& child : children) {
            child->rect.width = child->rect.height = 0;
            child->markForLayout(true);  // once there is room for it again
        }
    }
    rect.width = std::max(0, outerWidth);
    rect.height = styleHeight == 0 ? 0 : rect.height + edges.top + edges.bottom;
    contentWidth += edges.left + edges.right;
    contentHeight += edges.top + edges.bottom;
    clearLayoutMarks();
    forgetRows();
    return {rect.width, rect.height};
}

int BlockView::heightAround(const View& view) {
    for (const View* above = view.parent; above; above = above->parent) {
        const auto* block = dynamic_cast<const BlockView*>(above);
        if (block && block->hasFixedHeight_) return block->rect.height;
        // Table cells lay out what they hold by rules of their own.
        if (const int height = above->getStyleHeight(SizeNotSet); height > 0) return height;
    }
    const HtmlPage* page = view.getPage();
    return page ? page->rect.height : 0;
}

SizeList BlockView::sizeChildren(int width, int height) {
    SizeList sizes;
    sizes.reserve(children.size());
    for (const JRef<View*>& child : children) {
        if (getIsNeedLayoutSubViews()) {
            child->setIsNeedLayout(true);
            child->setIsNeedLayoutSubViews(true);
        }
        sizes.push_back(setchildSize(child, width, height));
        if (sizes.back().width != SizeFillRest) child->clearLayoutMarks();
    }
    return sizes;
}

SizeExt BlockView::setchildSize(const JRef<View*>& child, int width, int height) {
    const BoxStyle& box = child->style.box();
    if (box.display == DisplayNone || isEmptiedInline(*child)) {
        child->rect.width = child->rect.height = 0;
        return {0, 0};
    }
    child->marginTop = box.margin[0].resolve(width, 0);
    child->marginRight = box.margin[1].resolve(width, 0);
    child->marginBottom = box.margin[2].resolve(width, 0);
    child->marginLeft = box.margin[3].resolve(width, 0);
    const int available = std::max(0, width - child->marginLeft - child->marginRight);
    if (box.hasPercentPadding) child->getPadding();

    int styleWidth = box.width.resolve(width, SizeNotSet);
    if (!isSet(styleWidth)) styleWidth = attributeSize(*child, AttrWidth, width);
    if (styleWidth == SizeFillRest) return {SizeFillRest, 0};
    if (isSet(styleWidth)) styleWidth = std::min(styleWidth, available);
    int styleHeight = child->getStyleHeight(height);
    if (!isSet(styleHeight)) styleHeight = attributeSize(*child, AttrHeight, height);

    const SizeExt size = child->setSize(available, height, styleWidth, styleHeight);
    return {size.width + child->marginLeft + child->marginRight,
            size.height + child->marginTop + child->marginBottom};
}

SizeExt BlockView::resetSize(const JRef<View*>& child, int rest) {
    const int width = std::max(0, rest - child->marginLeft - child->marginRight);
    const int base = hasFixedHeight_ ? rect.height : SizeNotSet;
    int height = child->getStyleHeight(base);
    if (!isSet(height)) height = attributeSize(*child, AttrHeight, base);
    child->setSize(width, SizeNotSet, width, height);
    child->clearLayoutMarks();
    return outerSize(*child);
}

int BlockView::leastWidthOf(View& view, Whole whole) {
    constexpr int ofField = 60, ofPicture = 24;  // pixels
    if (!view.isDisplayed() || isEmptiedInline(view)) return 0;
    const auto* block = dynamic_cast<BlockView*>(&view);
    int width = 0;
    if (const LabelView* text = LabelView::of(view)) {
        width = text->widthOfLongestWord(whole);
    } else if (block && HtmlConst::isContainer(view.getTagType())) {
        const bool isOneLine = view.getTagType() == TagH;
        for (const JRef<View*>& child : block->children)
            width = std::max(leastWidthOf(*child, whole) + (isOneLine ? width : 0), width);
        if (width == 0) return 0;
        const EdgeSizes edges = block->insets();
        width += edges.left + edges.right;
    } else {
        // A button or a date has a width of its own.
        const int own = view.getPreferredSpan(0), usual = view.getTagType() == TagImg ? ofPicture : ofField;
        width = own > 0 && own <= view.rect.width ? own : std::min(view.rect.width, usual);
    }
    return width + view.marginLeft + view.marginRight;
}

int BlockView::usedWidthOf(View& view) {
    if (!view.isDisplayed() || isEmptiedInline(view)) return 0;
    const auto* block = dynamic_cast<BlockView*>(&view);
    if (!block || !HtmlConst::isContainer(view.getTagType())) return outerSize(view).width;
    int left = view.rect.width, right = 0;
    for (const JRef<View*>& child : block->children) {
        const int used = usedWidthOf(*child);
        if (used > 0) left = std::min(left, child->rect.x - child->marginLeft);
        if (used > 0) right = std::max(right, child->rect.x - child->marginLeft + used);
    }
    const EdgeSizes edges = block->insets();
    return right > left ? right - left + edges.left + edges.right + view.marginLeft + view.marginRight : 0;
}

/// How much of the texts behind a text must stay in its line, such as a comma after a link. 0 if there is
/// room for all that may be bound to it; more than the width if no line has.
int BlockView::widthBoundTo(size_t index, const SizeList& sizes, int room) const {
    // The text that follows another without a blank, or none.
    const auto next = [&](size_t& i) -> const LabelView* {
        if (LabelView::of(*children[i])->hasBlankAfter()) return nullptr;
        do {
            if (++i >= sizes.size() || children[i]->getTagType() == TagBr) return nullptr;
        } while (sizes[i].width == 0);
        return LabelView::of(*children[i]);
    };
    int all = 0, bound = 0;
    for (size_t i = index; all <= room && next(i);) all += sizes[i].width;
    if (all <= room) return 0;
    for (size_t i = index, before = index; bound <= rect.width; before = i) {
        const LabelView* text = next(i);
        if (!text) break;
        const int part = text->widthBoundTo(*LabelView::of(*children[before]));
        bound += part;
        if (part < text->contentWidth) break;
    }
    return bound;
}

void BlockView::Layout(SizeList& sizes) {
    const int width = rect.width;
    const int count = static_cast<int>(std::min(sizes.size(), children.size()));
    int first = 0, y = 0, widest = 0;
    int lineWidth = 0, lineHeight = 0;
    int lineEnd = 0;            // without the blank after the last text
    LabelView* tail = nullptr;  // a text from the lines above, whose last line begins this one
    bool isEndless = false;     // the texts without blanks between them are too long for any line

    // A head is a text that begins at the end of the line and goes on below.
    const auto finishLine = [&](int end, LabelView* head = nullptr) {
        for (int i = first; i < end; ++i) children[i]->rect.y = y;
        const int shift = reline(first, end - first, sizes, lineEnd, lineHeight);
        if (tail) tail->placeLast(shift, roomAbove(lineHeight - tail->lineHeight(), AlignMiddle));
        if (head)
            head->placeFirst(shift, y, roomAbove(lineHeight - head->lineHeight(), AlignMiddle), lineHeight);
        widest = std::max(widest, lineEnd);
        y = std::min(y + lineHeight, HighestContent);
        first = end;
        lineWidth = lineEnd = lineHeight = 0;
        tail = nullptr;
    };
    // A text of several lines goes on from what stands before it, and what follows goes on from its end.
    const auto goOn = [&](int i, int bound) {
        const bool startsLine = lineWidth == 0;
        LabelView* text = startsLine && i + 1 == count ? nullptr : LabelView::of(*children[i]);
        if (!text || !text->goOnFrom(lineWidth, width, bound)) return false;
        if (!startsLine) {
            lineEnd = lineWidth + text->firstWidth();
            lineHeight = std::max(lineHeight, text->lineHeight());
        }
        finishLine(i, startsLine ? nullptr : text);
        if (startsLine) text->rect.y = y;
        first = i + 1;
        tail = text;
        y = text->rect.y + text->rect.height - text->lineHeight();
        lineEnd = text->lastWidth();
        lineWidth = lineEnd + text->blankAfter();
        lineHeight = text->lineHeight();
        return true;
    };

    for (int i = 0; i < count; ++i) {
        View& child = *children[i];
        int blank = 0;  // at its end
        if (child.getTagType() == TagBr && child.isDisplayed()) {
            // Alone it leaves an empty line, at the end of a line it only ends that.
            if (lineHeight == 0) lineHeight = sizes[i].height;
            sizes[i] = {0, 0};
            child.rect = {lineWidth, y, 0, 0};
            finishLine(i + 1);
            continue;
        }
        if (sizes[i].width == SizeFillRest) {
            if (const int left = width - lineWidth; lineWidth > 0 && left < width / 3) {
                resetSize(children[i], width);  // to see what it needs
                if (left < std::max(1, leastWidthOf(child))) finishLine(i);
            }
            sizes[i] = resetSize(children[i], width - lineWidth);
        } else if (sizes[i].width > 0) {
            const auto* text = LabelView::of(child);
            blank = text ? text->blankAfter() : 0;
            const int own = sizes[i].width - blank;
            const int before = lineWidth > 0 && text ? text->blankBefore() : 0;
            // What has a size of its own doesn't go to the next line for the blank before it alone.
            const bool isFull = own <= width - lineWidth && own + before > width - lineWidth;
            if (before > 0 && !(isFull && text->isApart())) lineWidth += before;
            const bool isBound = text && !text->hasBlankAfter() && i + 1 < count;
            int bound = 0;
            if (isBound && !isEndless) bound = widthBoundTo(i, sizes, std::max(0, width - lineWidth - own));
            isEndless = isBound && (isEndless || bound > width);
            if (isEndless) bound = 0;
            const bool isTooLong = own + bound > width - lineWidth;
            if ((isTooLong || sizes[i].width == width) && goOn(i, bound)) continue;
            // Nothing but texts and pictures joins the end of a text.
            const bool isApart = tail && !text && child.getTagType() != TagImg;
            if (lineWidth > 0 && (isTooLong || isApart)) {
                finishLine(i);
                if (own + bound >= width && goOn(i, bound)) continue;
            }
        }
        child.rect.x = lineWidth + child.marginLeft;
        lineWidth += sizes[i].width;
        if (sizes[i].width > 0) lineEnd = lineWidth - blank;
        lineHeight = std::max(lineHeight, sizes[i].height);
    }
    finishLine(count);
    contentWidth = std::max(width, widest);
    LayoutY(y);
}

int BlockView::reline(int first, int count, const SizeList& sizes, int lineWidth, int lineHeight) {
    const int free = rect.width - lineWidth;
    const int alignment = free > 0 ? textAlignment() : AlignLeft;
    int shift = 0;
    if (alignment == AlignCenter) shift = free / 2;
    if (alignment == AlignRight) shift = free;

    for (int i = first; i < first + count; ++i) {
        View& child = *children[i];
        child.rect.x += shift;
        // Where the style says nothing boxes stand at the top, texts and pictures in the middle.
        const bool isBox = HtmlConst::isContainer(child.getTagType());
        child.rect.y +=
            child.marginTop + roomAbove(lineHeight - sizes[i].height, isBox ? AlignTop : AlignMiddle);
    }
    return shift;
}

int BlockView::roomAbove(int room, Alignment usual) const {
    if (room <= 0) return 0;
    const Alignment vertical = style.getVerticalAlign(usual);
    return vertical == AlignMiddle ? room / 2 : vertical == AlignBottom ? room : 0;
}

int BlockView::textAlignment() const {
    constexpr Alignment none = static_cast<Alignment>(0);
    int alignment = style.getTextAlign(none);
    if (!alignment) alignment = style.getAlign(none);
    if (!alignment && attributes) alignment = attributes->getAttribute_Int(AttrTextAlign, 0);
    if (!alignment && attributes) alignment = attributes->getAttribute_Int(AttrAlign, 0);
    return alignment ? alignment : AlignLeft;
}

void BlockView::LayoutY(int height) {
    if (rect.height == 0) {
        rect.height = height;
    } else if (rect.height > height) {
        const Alignment vertical = style.getVerticalAlign(AlignTop);
        const int free = rect.height - height;
        const int shift = vertical == AlignBottom ? free : vertical == AlignMiddle ? free / 2 : 0;
        for (const JRef<View*>& child : children) {
            if (!isEmptiedInline(*child)) child->rect.y += shift;
        }
    }
    contentHeight = std::max(height, rect.height);
}

void BlockView::clearContentSize() {
    contentWidth = contentHeight = 0;
    markForLayout(false);
}

void BlockView::layoutAgain() {
    if (!isLaidOut_) return;
    const GivenSizes given = given_;
    setIsNeedLayout(true);
    setSize(given.availableWidth, given.availableHeight, given.styleWidth, given.styleHeight);
    updateContentSize();
    moveChildsToNewPosition();
    redrawSelf();
}
