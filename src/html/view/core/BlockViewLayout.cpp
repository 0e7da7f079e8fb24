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

void BlockView::Layout(SizeList& sizes) {
    const int width = rect.width;
    const int count = static_cast<int>(std::min(sizes.size(), children.size()));
    int first = 0, lineWidth = 0, lineHeight = 0, y = 0, widest = 0;
    bool isGoingOn = false;  // the line begins with the end of a text from the lines above

    const auto finishLine = [&](int end) {
        int tallest = 0;
        for (int i = first; i < end; ++i) tallest = std::max(tallest, sizes[i].height);
        for (int i = first; i < end; ++i) children[i]->rect.y = y + (lineHeight - tallest) / 2;
        reline(first, end - first, sizes, lineWidth);
        widest = std::max(widest, lineWidth);
        y = std::min(y + lineHeight, HighestContent);
        first = end;
        lineWidth = lineHeight = 0;
        isGoingOn = false;
    };
    // A text of several lines goes on from the text before, and the next one goes on from its end.
    const auto goOn = [&](int i) {
        const bool startsLine = lineWidth == 0;
        if (children[i]->getTagType() != TagText || (startsLine && i + 1 == count)) return false;
        if (textAlignment() != AlignLeft) return false;
        auto* text = dynamic_cast<LabelView*>(children[i].get());
        if (!text || (!startsLine && text->lineHeight() != lineHeight)) return false;
        if (!text->goOnFrom(lineWidth, width)) return false;
        finishLine(i);
        text->rect.y = startsLine ? y : y - text->lineHeight();
        y = text->rect.y + text->rect.height - text->lineHeight();
        first = i + 1;
        lineWidth = text->lastWidth();
        lineHeight = text->lineHeight();
        isGoingOn = true;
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
            if (width - lineWidth < 1) finishLine(i);
            sizes[i] = resetSize(children[i], width - lineWidth);
        } else if (sizes[i].width > 0) {
            const auto* text = LabelView::of(child);
            blank = text ? text->blankAfter() : 0;
            const int own = sizes[i].width - blank;
            const int before = lineWidth > 0 && text ? text->blankBefore() : 0;
            // No text goes to the next line for the blank before it alone.
            if (own > width - lineWidth || own + before <= width - lineWidth)
                lineWidth = std::min(lineWidth + before, std::max(lineWidth, width));
            const bool isTooLong = own > width - lineWidth;
            if ((isTooLong || sizes[i].width == width) && goOn(i)) continue;
            // Nothing but texts joins the end of a text.
            const bool isApart = isGoingOn && (child.getTagType() != TagText || sizes[i].height > lineHeight);
            if (lineWidth > 0 && (isTooLong || isApart)) {
                finishLine(i);
                if (sizes[i].width == width && goOn(i)) continue;
            }
        }
        child.rect.x = lineWidth + child.marginLeft;
        const int end = lineWidth + sizes[i].width;
        lineWidth = std::min(end, std::max(end - blank, width));
        lineHeight = std::max(lineHeight, sizes[i].height);
    }
    finishLine(count);
    contentWidth = std::max(width, widest);
    LayoutY(y);
}

void BlockView::reline(int first, int count, const SizeList& sizes, int lineWidth) {
    int lineHeight = 0;
    for (int i = first; i < first + count; ++i) lineHeight = std::max(lineHeight, sizes[i].height);

    int end = lineWidth;
    for (int i = first + count - 1; i >= first; --i) {
        if (sizes[i].width == 0) continue;
        const auto* text = LabelView::of(*children[i]);
        if (text && text->blankAfter() > 0)
            end = text->rect.x + text->rect.width + text->marginRight - text->blankAfter();
        break;
    }
    const int free = rect.width - end;
    const int alignment = free > 0 ? textAlignment() : AlignLeft;
    int shift = 0;
    if (alignment == AlignCenter) shift = free / 2;
    if (alignment == AlignRight) shift = free;

    for (int i = first; i < first + count; ++i) {
        View& child = *children[i];
        child.rect.x += shift;
        child.rect.y += child.marginTop;
        const int room = lineHeight - sizes[i].height;
        if (room <= 0) continue;
        // Where the style says nothing boxes stand at the top, texts and pictures in the middle.
        const bool isBox = HtmlConst::isContainer(child.getTagType());
        const Alignment vertical = style.getVerticalAlign(isBox ? AlignTop : AlignMiddle);
        if (vertical == AlignMiddle) child.rect.y += room / 2;
        if (vertical == AlignBottom) child.rect.y += room;
    }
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
