#include "html/view/table/TdView.h"

#include <map>

#include "html/css/MyStyle.h"
#include "html/view/core/InnerMarkup.h"
#include "html/view/core/MarkupFragment.h"
#include "html/view/table/TableParts.h"
#include "html/view/table/TableView.h"
#include "html/view/table/TrView.h"
#include "html/view/text/LabelView.h"
#include "os/graphics/Graphics.h"
#include "platform/views/UIView.h"

namespace {
constexpr Alignment NoAlignment = static_cast<Alignment>(0);

bool isSet(int size) {
    return size > SizeNotSet && size != SizeFillRest;
}

int firstOf(std::initializer_list<int> alignments) {
    return *std::ranges::find_if(alignments, [](int alignment) { return alignment != 0; });
}

/// One map for each pair, so that the styles of equal cells stay shared.
const StyleMap& alignmentStyle(int horizontal, int vertical) {
    static std::map<int, CSSTable> known;
    const auto [entry, isNew] = known.try_emplace(horizontal << 8 | vertical);
    if (isNew) {
        entry->second.setTextAlign(static_cast<Alignment>(horizontal));
        entry->second.setVerticalAlign(static_cast<Alignment>(vertical));
    }
    return entry->second;
}
}  // namespace

TrView* TdView::row() const {
    return parent && parent->getTagType() == TagTr ? static_cast<TrView*>(parent) : nullptr;
}

TableView* TdView::table() const {
    return row() ? row()->table() : nullptr;
}

void TdView::setParent(View* newParent) {
    View::setParent(newParent);
    createChildren();
}

void TdView::readSpans() {
    place.colspan = attributes->getAttribute_Int(AttrColspan, 1);
    place.rowspan = attributes->getAttribute_Int(AttrRowspan, 1);
}

// ---- Layout

void TdView::setAlign() {
    using namespace TableParts;
    const CSSTable own(MyStyle::layered(styleMap, scriptStyles));
    const CSSTable& ofRow = parent->style;
    const int horizontal =
        firstOf({alignmentOf(*this), ofRow.getAlign(NoAlignment), ofRow.getTextAlign(NoAlignment),
                 alignmentOf(*parent), own.getTextAlign(AlignLeft)});
    const int vertical = firstOf({verticalAlignmentOf(*this), ofRow.getVerticalAlign(NoAlignment),
                                  verticalAlignmentOf(*parent), own.getVerticalAlign(AlignMiddle)});
    style = CSSTable(MyStyle::layered(own, alignmentStyle(horizontal, vertical)));
}

int TdView::inset() const {
    return table() ? table()->look().cellPadding + table()->look().border : 0;
}

int TdView::leastWidth(Whole whole) const {
    int widest = 0;
    for (const JRef<View*>& child : children) widest = std::max(widest, leastWidthOf(*child, whole));
    return widest + 2 * inset();
}

SizeExt TdView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const int inset = this->inset(), border = table() ? table()->look().border : 0;
    const int outerWidth = std::max(0, isSet(styleWidth) ? styleWidth : availableWidth);
    const int innerWidth = outerWidth - 2 * inset;
    const bool hasHeight = isSet(styleHeight);
    rect.width = outerWidth;
    rect.height = hasHeight ? std::max(0, styleHeight) : 0;
    isOneLineOfText_ = false;
    overflows_ = !children.empty();
    if (innerWidth > 0 && styleHeight != 0) {
        SizeList sizes = sizeChildren(innerWidth, SizeNotSet);
        long lineWidth = 0;
        int lineHeight = 0;
        for (size_t i = 0; i < sizes.size(); ++i) {
            const auto* text = lineWidth > 0 ? LabelView::of(*children[i]) : nullptr;
            lineWidth += text ? text->blankBefore() : 0;
            lineWidth += sizes[i].width == SizeFillRest ? innerWidth : sizes[i].width;
            lineHeight = std::max(lineHeight, sizes[i].height);
        }
        if (lineWidth < innerWidth && !isSet(styleWidth)) {
            // Only the size counts for now: the table asks again when it knows the column's width.
            rect.width = static_cast<int>(lineWidth) + 2 * inset;
            rect.height = hasHeight ? styleHeight : lineHeight + 2 * inset;
            isOneLineOfText_ = sizes.size() == 1 && children[0]->getTagType() == TagText;
        } else {
            rect.width = innerWidth;
            if (hasHeight) rect.height = std::max(0, styleHeight - 2 * inset);
            Layout(sizes);
            overflows_ = hasHeight && contentHeight > styleHeight;
            rect.width = outerWidth;
            rect.height = hasHeight ? std::max(0, styleHeight) : rect.height + 2 * inset;
            // What is too high for the padding takes an equal part of it above and below.
            const int above = std::max(0, (rect.height - contentHeight) / 2) + border;
            for (const JRef<View*>& child : children) {
                child->rect.x += inset;
                child->rect.y += above;
            }
        }
    } else if (!isSet(styleWidth)) {
        rect.width = 0;  // what isn't laid out makes no column wider
    }
    contentWidth = rect.width;
    contentHeight = rect.height;
    childrenHaveMoved();
    clearLayoutMarks();
    return {rect.width, rect.height};
}

// ---- Native view and painting

bool TdView::alwaysNeedsSysView() const {
    return overflows_ || (table() && table()->isFixed(*this));
}

std::shared_ptr<UIView> TdView::parentSysView() {
    return table() && row()->isShown() ? table()->nativeViewFor(*this) : nullptr;
}

/// The cell's rectangle lies in its row, which has no native view; the row may also have become a fixed one.
void TdView::placeNativeView() {
    if (!sysView || !row()) return;
    sysView->setFrame(rect.GetCGRect().offset(0, row()->rect.y));
    const std::shared_ptr<UIView> holder = isDisplayed() && !isHidden() ? parentSysView() : nullptr;
    if (holder && sysView->superview() != holder.get()) holder->addSubview(sysView);
}

void TdView::createSysView() {
    if (!table() || !row()->isShown()) return removeFromSuperView();
    BlockView::createSysView(true);
    placeNativeView();
}

std::shared_ptr<UIView> TdView::needSysView() {
    if (sysView) return sysView;
    BlockView::needSysView();
    placeNativeView();
    return sysView;
}

void TdView::moveToNewPosition(RectExt to) {
    if (!isDisplayed() || isHidden()) return;
    BlockView::moveToNewPosition(to);
    placeNativeView();
}

void TdView::paint(Graphics* graphics, const RectExt& area) {
    const TableView* holder = table();
    if (!holder) return;
    if (!std::exchange(hasReadImage_, true)) image_ = TableParts::backgroundImageOf(*this);
    unsigned fill = style.getBackgroundColor(0);
    if (!fill && holder->hasFixedAreas()) fill = holder->style.getBackgroundColor(0);
    TableParts::paintBackground(*graphics, area, fill, image_);
    // Cells that touch share the line between them. Next to the table's border all take the smaller half, so
    // that it is equally thick all round.
    const TableView::Look& look = holder->look();
    const double larger = (look.border + 1) / 2, smaller = look.cellSpacing > 0 ? larger : look.border / 2;
    const bool isAtRight = rect.x + rect.width + look.border >= holder->contentWidth;
    const bool isAtBottom = parent->rect.y + rect.height + look.border >= holder->contentHeight;
    graphics->fillEdges(look.borderColor, area,
                        {smaller, smaller, isAtBottom ? smaller : larger, isAtRight ? smaller : larger});
}

// ---- Markup

JRef<String*> TdView::toInnerHTML() const {
    return InnerMarkup::read(*this);
}

void TdView::setInnerHtml(const JRef<String*>& markup) {
    InnerMarkup::replace(*this, markup, "td");
}

JRef<String*> TdView::toXml() {
    return newString(MarkupFragment::startTagOf(*element) + toInnerHTML()->str() + "</" +
                     element->name->str() + ">");
}
