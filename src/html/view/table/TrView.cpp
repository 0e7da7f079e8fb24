#include "html/view/table/TrView.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/view/core/MarkupFragment.h"
#include "html/view/table/TableParts.h"
#include "html/view/table/TableView.h"
#include "html/view/table/TdView.h"
#include "os/graphics/Graphics.h"

TableView* TrView::table() const {
    return parent && parent->getTagType() == TagTable ? static_cast<TableView*>(parent) : nullptr;
}

TdView& TrView::cellAt(int index) const {
    return static_cast<TdView&>(*children[index]);
}

void TrView::setParent(View* newParent) {
    View::setParent(newParent);
    readWhetherShown();
    TableParts::createChildren(*this, {TagTd, TagTh});
}

void TrView::initCssProperties() {
    image_ = getCSSBGImage();
    const bool isShown = isDisplayed() && (isShown_ || !isHidden());
    if (std::exchange(isShown_, isShown) != isShown && table()) table()->gridHasChanged();
}

void TrView::createSysView() {
    if (!table() || !isShown_ || isHidden()) return removeFromSuperView();
    for (const JRef<View*>& cell : children) cell->createSysView();
}

std::shared_ptr<UIView> TrView::needSysView() {
    return table() ? table()->needSysView() : nullptr;
}

void TrView::moveChildsToNewPosition() {
    if (!table() || !isShown_ || isHidden()) return;
    for (const JRef<View*>& cell : children) cell->moveToNewPosition(cell->rect);
}

bool TrView::Container(int x, int y) const {
    return View::Container(x, y) && std::ranges::any_of(children, [&](const JRef<View*>& cell) {
               return cell->Container(x - rect.x, y - rect.y);
           });
}

void TrView::paintBackground(Graphics& graphics) const {
    const int border = table()->look().border;
    TableParts::paintBackground(graphics, {border, rect.y, rect.width - 2 * border, ownHeight},
                                style.getBackgroundColor(0), image_);
}

// ---- Scripts

int TrView::getRowIndex() {
    if (!getPage()) return -1;  // who deletes it once more mustn't hit another
    if (table()) table()->initChilds();
    return number;
}

void TrView::cellsHaveChanged() {
    childrenHaveMoved();
    if (!table()) return;
    table()->gridHasChanged();
    onStyleChanged(true);
}

bool TrView::insertChildView(const JRef<TdView*>& cell, int index) {
    if (cell) HtmlPage::endEditIn(*cell);  // its script may take the cell out
    if (!cell || cell->getTagType() != TagTd || !TableParts::mayHold(*this, *cell)) return false;
    const JRef<TrView*> before = cell->row();
    TableParts::detach(*cell);
    if (before) before->cellsHaveChanged();
    TableParts::insert(*this, cell.get(), index);
    cellsHaveChanged();
    return true;
}

void TrView::setInnerHtml(const JRef<String*>& markup) {
    const MarkupFragment fragment = MarkupFragment::unwrapping(*this, markup, "tr");
    if (fragment.isFaulty()) return;
    for (const JRef<View*>& cell : children) cell->element->parent = nullptr;
    fragment.replaceChildrenOf(*element);
    TableParts::createChildren(*this, {TagTd, TagTh});
    cellsHaveChanged();
}
