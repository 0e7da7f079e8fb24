#include "html/view/bars/cells/CellGroup.h"

#include <algorithm>
#include <utility>

void CellGroup::addCell(const std::shared_ptr<BarCell>& cell, UIView& holder) {
    cell->setDelegate(*this);
    cell->setState(CellState::Normal);
    cell->entry().setIsShowTip(cell->entry().showTip);
    cells_.push_back(cell);
    holder.addSubview(cell);
}

void CellGroup::show(BarCell* cell, CellState state) {
    if (standingOut_ && standingOut_ != cell) standingOut_->setState(CellState::Normal);
    standingOut_ = cell;
    if (cell) cell->setState(state);
    standsOut(cell, state);
}

bool CellGroup::select(int index) {
    if (index < 0 || index >= int(cells_.size())) return false;
    current_ = cells_[index].get();
    for (const auto& cell : cells_) cell->entry().selected = cell.get() == current_;
    show(current_, CellState::Current);
    if (std::exchange(selectIndex_, index) != index) selectIndexChanged();
    return true;
}

bool CellGroup::selectMarked() {
    const auto marked = std::ranges::find_if(cells_, [](const auto& cell) { return cell->entry().selected; });
    return select(int(marked - cells_.begin()));
}

void CellGroup::removeSelectStatus() {
    if (current_) current_->entry().selected = false;
    current_ = nullptr;
    show(nullptr, CellState::Normal);
}

void CellGroup::touchDownWithView(BarCell& cell) {
    show(&cell, CellState::Pressed);
}

void CellGroup::touchUp(BarCell& cell) {
    const std::shared_ptr<UIView> kept = shared_from_this();  // a link's script may replace the bar
    const int index = int(std::ranges::find(cells_, &cell, &std::shared_ptr<BarCell>::get) - cells_.begin());
    if (select(index)) chosen(index);
}

void CellGroup::touchCancelled() {
    show(current_, CellState::Current);
}
