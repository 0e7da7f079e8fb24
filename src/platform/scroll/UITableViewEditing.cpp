// Deleting the rows of a table: a swipe to the left offers it for one row, the editing mode for all.

#include "platform/scroll/UITableView.h"
#include "platform/views/UIGestureRecognizer.h"

/// Lets a swipe begin only on a row that may be deleted, so that others stay with what lies further out.
class UITableView::DeleteSwipe : public UISwipeGestureRecognizer, public UIGestureRecognizerDelegate {
  public:
    explicit DeleteSwipe(UITableView& table)
        : UISwipeGestureRecognizer(&table, [this](UIGestureRecognizer&) { table_.offerDeletion(row_); }),
          table_(table) {
        setDirection(UISwipeGestureRecognizerDirection::Left);
        setDelegate(this);
    }

  private:
    bool gestureRecognizerShouldReceiveTouch(UIGestureRecognizer&, UITouch& touch) override {
        row_ = table_.indexPathForRowAtPoint(touch.locationInView(&table_));
        return row_ && !table_.editing_ && table_.canEdit(*row_);
    }

    UITableView& table_;
    std::optional<NSIndexPath> row_;
};

void UITableView::watchForSwipes() {
    addGestureRecognizer(std::make_shared<DeleteSwipe>(*this));
}

bool UITableView::canEdit(const NSIndexPath& path) {
    return dataSource_ && dataSource_->canEditRowAtIndexPath(*this, path);
}

void UITableView::setEditing(bool editing, bool animated) {
    editing_ = editing;
    offered_.reset();
    for (const auto& [path, cell] : cells_) showEditing(path, *cell, animated);
}

void UITableView::offerDeletion(std::optional<NSIndexPath> row) {
    offered_ = row;
    for (const auto& [path, cell] : cells_) showEditing(path, *cell, true);
}

void UITableView::showEditing(const NSIndexPath& path, UITableViewCell& cell, bool animated) {
    const bool offers = offered_ == path || (editing_ && canEdit(path));
    if (offers == cell.showsDeleteButton()) return;
    cell.setEditing(offers, animated);
    if (!offers) return cell.showDeleteButton(nullptr, {});
    cell.showDeleteButton(this, [this, row = &cell] {
        const auto now = indexPathForCell(row);
        offerDeletion({});
        if (now && dataSource_) dataSource_->commitDeletionOfRowAtIndexPath(*this, *now);
    });
}
