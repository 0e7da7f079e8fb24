#include "html/view/table/TableView.h"

#include <algorithm>

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/css/MyStyle.h"
#include "html/css/SkinStyle.h"
#include "html/view/table/FixedAreas.h"
#include "html/view/table/TableParts.h"
#include "html/view/table/TdView.h"
#include "html/view/table/TrView.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"
#include "platform/scroll/UIScrollView.h"

namespace {
constexpr unsigned DefaultFixedColor = 0xFFF7F7F7;
constexpr int LargestGap = 10000;  // pixels of border, padding or spacing

bool isSet(int size) {
    return size > SizeNotSet;
}
}  // namespace

TableView::TableView(Element* of) : BlockView(of) {}

TableView::~TableView() = default;

// ---- Style

void TableView::loadSkinStyle() {
    styleMap = MyStyle::layered(MyStyle::parseDeclarations(newString("margin:4 4 4 4")), styleMap);
    copySkinStyle(TagTable);
}

void TableView::setParent(View* newParent) {
    View::setParent(newParent);
    TableParts::createChildren(*this, {TagTr});
    gridHasChanged();
}

void TableView::initCssProperties() {
    const auto length = [this](int attribute, int styled) {
        return std::clamp(attributes->getAttribute_Int(attribute, styled), 0, LargestGap);
    };
    look_.border = length(AttrBorder, style.getBorderSize(0, true));
    look_.cellPadding = length(AttrCellpadding, style.getCellPadding(0));
    look_.cellSpacing = length(AttrCellspacing, 0);
    look_.borderColor =
        attributes->getAttribute_Color(AttrBordercolor, style.getCSSBorderColor(Look().borderColor));
    look_.fixedRows = std::max(0, attributes->getAttribute_Int(AttrFixedrow, 0));
    look_.fixedColumns = std::max(0, attributes->getAttribute_Int(AttrFixedcol, 0));
    image_ = TableParts::backgroundImageOf(*this);
}

// ---- The grid

void TableView::gridHasChanged() {
    isGridStale_ = true;
    shownRows_.clear();
    childrenHaveMoved();
    setIsNeedLayout(true);
}

void TableView::initChilds() {
    if (!std::exchange(isGridStale_, false)) return;
    TableGrid::Rows places;
    int mostCells = 0, number = 0;
    for (const JRef<View*>& child : children) {
        auto& row = static_cast<TrView&>(*child);
        row.number = number++;
        mostCells = std::max(mostCells, row.getMaxCols());
        if (!row.isShown()) {
            row.rect = {};
            continue;
        }
        row.rowIndex = static_cast<int>(shownRows_.size());
        shownRows_.push_back(&row);
        places.emplace_back().reserve(row.children.size());
        for (int i = 0; i < row.getMaxCols(); ++i) {
            row.cellAt(i).readSpans();
            places.back().push_back(&row.cellAt(i).place);
        }
    }
    columnCount_ = TableGrid::initTdviews(places, mostCells, columnCount_);
}

int TableView::getClosCount() {
    initChilds();
    return columnCount_;
}

SizeExt TableView::setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) {
    const bool isMarked = getIsNeedLayout() || isSomeChildNeedLayout() || getIsNeedLayoutSubViews();
    const bool isGivenTheSame = laidOutIn_.width == availableWidth && laidOutIn_.height == availableHeight &&
                                laidOutAs_.width == styleWidth && laidOutAs_.height == styleHeight;
    if (!isMarked && isGivenTheSame) return {rect.width, rect.height};
    laidOutIn_ = {availableWidth, availableHeight};
    laidOutAs_ = {styleWidth, styleHeight};

    initChilds();
    for (TrView* row : shownRows_) {
        if (!getIsNeedLayoutSubViews() && !row->getIsNeedLayoutSubViews()) continue;
        for (const JRef<View*>& cell : row->children) cell->setIsNeedLayoutSubViews(true);
    }
    // The parent has cut the width to what is available; the content is as wide as the style says.
    const int styled = style.getStyleWidth(availableWidth);
    layout_ = TableLayout::of({shownRows_,
                               columnCount_,
                               look_.border,
                               look_.cellSpacing,
                               laidOutIn_,
                               {styled > 0 ? styled : styleWidth, getStyleHeight(availableHeight)}});
    contentWidth = layout_.columns.end();
    contentHeight = layout_.rows.end();
    const bool isInCell = dynamic_cast<TdView*>(parent) != nullptr;
    rect.width = std::max(0, isSet(styleWidth) ? styleWidth : std::min(contentWidth, availableWidth));
    rect.height = isSet(styleHeight) && !isInCell ? styleHeight : contentHeight;
    childrenHaveMoved();
    clearLayoutMarks();
    return {rect.width, rect.height};
}

// ---- Native views

void TableView::createSysView() {
    BlockView::createSysView(false);
    if (!isDisplayed() || isHidden()) return;
    for (const JRef<View*>& row : children) row->createSysView();
    fitNativeViews();
}

void TableView::moveToNewPosition(RectExt to) {
    if (!isDisplayed() || isHidden()) return;
    needSysView();
    BlockView::moveToNewPosition(to);
    fitNativeViews();
    redrawSelf();
}

void TableView::fitNativeViews() {
    auto& scroll = static_cast<UIScrollView&>(*sysView);
    scroll.setDirectionalLockEnabled(true);
    if (!hasFixedAreas()) return;
    if (!fixedAreas_) fixedAreas_ = std::make_unique<FixedAreas>(*this, scroll);
    const auto reach = [this](const TableTracks& tracks, int fixed) {
        return fixed > 0 ? tracks.start(std::min(fixed, tracks.count())) - look_.border : 0;
    };
    fixedAreas_->resize({reach(layout_.columns, look_.fixedColumns), reach(layout_.rows, look_.fixedRows)},
                        colorOfFixedAreas());
    fixedAreas_->follow(scroll.contentOffset());
}

/// What is seen behind the table, since the areas have to cover the cells that pass below them.
unsigned TableView::colorOfFixedAreas() {
    for (const View* view = this; view; view = view->parent) {
        const JRef<SkinInfo*> ownSkin = SkinStyle::find(*this, view->getTagType());
        const unsigned ofSkin = ownSkin ? CSSTable(ownSkin->style).getBackgroundColor(0) : 0;
        if (const unsigned color = view->style.getBackgroundColor(ofSkin)) return color;
    }
    return DefaultFixedColor;
}

bool TableView::isFixed(const TdView& cell) const {
    return cell.place.row < look_.fixedRows || cell.place.column < look_.fixedColumns;
}

std::shared_ptr<UIView> TableView::nativeViewFor(const TdView& cell) {
    needSysView();
    if (!isFixed(cell)) return sysView;
    if (!fixedAreas_) fitNativeViews();
    return fixedAreas_->areaFor(cell.place.row < look_.fixedRows, cell.place.column < look_.fixedColumns);
}

int TableView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventScroll) return BlockView::handleOtherEvent(event);
    if (fixedAreas_) fixedAreas_->follow(static_cast<UIScrollView&>(*sysView).contentOffset());
    return 1;
}

/// For the focused field, which the areas don't cover if it stands in them.
UIEdgeInsets TableView::coveredEdges() const {
    UIEdgeInsets covered = BlockView::coveredEdges();
    if (!fixedAreas_) return covered;
    const View* focused = getPage() ? getPage()->focusedView.get() : nullptr;
    const UIEdgeInsets areas = fixedAreas_->covering(focused ? focused->sysView.get() : nullptr);
    covered.top = std::max(covered.top, areas.top);
    covered.left = std::max(covered.left, areas.left);
    return covered;
}

// ---- Painting

int TableView::handleDrawEvent(DrawEvent& event) {
    Graphics& graphics = *event.graphics;
    const int border = look_.border;
    // A thin line is thinner than its room in a window that is zoomed. It lies right around the cells, and
    // what is behind the table ends there, too.
    const int inset = border == 1 ? 1 : 0;
    TableParts::paintBackground(graphics,
                                {inset, inset, std::max(contentWidth, rect.width) - 2 * inset,
                                 std::max(contentHeight, rect.height) - 2 * inset},
                                style.getBackgroundColor(0), image_);
    // All rows first: a cell may reach into the next ones.
    paintRows(graphics, event.clipRect());
    paintChildren(event);
    const double around = -border;
    graphics.fillEdges(look_.borderColor,
                       {border, border, contentWidth - 2 * border, contentHeight - 2 * border},
                       {around, around, around, around});
    return 1;
}

void TableView::paintRows(Graphics& graphics, const RectExt& part) const {
    auto row = std::ranges::partition_point(
        shownRows_, [&part](const TrView* each) { return each->rect.y + each->ownHeight <= part.y; });
    for (; row != shownRows_.end() && (*row)->rect.y < part.y + part.height; ++row) {
        if (!(*row)->isHidden()) (*row)->paintBackground(graphics);
    }
}

// ---- Forms and scripts

void TableView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    initChilds();
    for (TrView* row : std::vector(shownRows_)) {
        row->getParagraphPostParams(params);
        if (!Global::getGlobal()->getCanFormSubmitData()) return;
    }
}

std::vector<TrView*> TableView::hiddenRowsFirst() const {
    std::vector<TrView*> rows;
    for (const JRef<View*>& row : children) rows.push_back(static_cast<TrView*>(row.get()));
    std::ranges::stable_partition(rows, [](const TrView* row) { return !row->isShown(); });
    return rows;
}

/// The row that holds the view with the id, or is it. Null when several views have it, or none in the table.
static TrView* rowWith(const TableView& table, const JRef<String*>& id) {
    const HtmlPage* page = table.getPage();
    View* only = page ? page->viewsById.first(id) : nullptr;
    if (!only || only != page->viewsById.last(id)) return nullptr;
    while (only && only->parent != &table) only = only->parent;
    return dynamic_cast<TrView*>(only);
}

TrView* TableView::getRowById(const JRef<String*>& rowId) const {
    if (TrView* row = rowWith(*this, rowId); row && row->getID()->equals(rowId)) return row;
    for (TrView* row : hiddenRowsFirst()) {
        if (row->getID()->equals(rowId)) return row;
    }
    return nullptr;
}

TdView* TableView::getCellById(const JRef<String*>& cellId) const {
    TrView* known = rowWith(*this, cellId);
    for (const TrView* row : known ? std::vector{known} : hiddenRowsFirst()) {
        for (int i = 0; i < row->getMaxCols(); ++i) {
            if (row->cellAt(i).getID()->equals(cellId)) return &row->cellAt(i);
        }
    }
    return nullptr;
}

bool TableView::insertChildView(const JRef<TrView*>& row, int index) {
    if (row) HtmlPage::endEditIn(*row);  // its script may take the row out
    if (!row || !TableParts::mayHold(*this, *row)) return false;
    if (TableView* before = row->table()) {
        TableParts::detach(*row);
        before->gridHasChanged();
        before->onStyleChanged(true);
    }
    TableParts::insert(*this, row.get(), index);
    row->readWhetherShown();
    gridHasChanged();
    row->onStyleChanged(true);
    return true;
}

void TableView::deleteChildView(int index) {
    const Element* wanted = element->getElement(index);
    const auto found =
        std::ranges::find(children, wanted, [](const JRef<View*>& row) { return row->getElement(); });
    if (found == children.end()) return;
    const JRef<View*> row = *found;
    row->removeView();
    TableParts::detach(*row);
    gridHasChanged();
    onStyleChanged(true);
}
