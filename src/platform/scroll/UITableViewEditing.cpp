// Deleting the rows of a table: a swipe to the left offers it for one row, the editing mode for all.

#include "platform/scroll/UITableView.h"
#include "platform/views/UIGestureRecognizer.h"

/// Lets a swipe begin only on a row that may be deleted, so that others stay with what lies further out.
class UITableView::DeleteSwipe : public UISwipeGestureRecognizer, public UIGestureRecognizerDelegate {
  public:
    explicit DeleteSwipe(UITableView& table)
        : UISwipeGestureRecognizer(&table,
                                   [this](UIGestureRecognizer&) {
                                       // Its row may stand elsewhere by now, or have gone.
                                       table_.offerDeletion(table_.indexPathForCell(cell_.lock().get()));
                                   }),
          table_(table) {
        setDirection(UISwipeGestureRecognizerDirection::Left);
        setDelegate(this);
    }

  private:
    bool gestureRecognizerShouldReceiveTouch(UIGestureRecognizer&, UITouch& touch) override {
        const auto row = table_.indexPathForRowAtPoint(touch.locationInView(&table_));
        if (!row || table_.editing_ || !table_.canEdit(*row)) return false;
        cell_ = table_.cellForRowAtIndexPath(*row);
        return true;
    }

    UITableView& table_;
    std::weak_ptr<UITableViewCell> cell_;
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
