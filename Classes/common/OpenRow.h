// A list of one section in which a tap opens a row of actions under an entry, and a second tap closes it.
// This keeps count of where that row is, and which entry a row of the table shows.
#pragma once

#include <optional>

#include "platform/scroll/UITableView.h"
#include "platform/views/TouchDispatcher.h"

class OpenRow {
  public:
    static constexpr CGFloat Height = 44;

    int rowCount(size_t entries) const { return static_cast<int>(entries) + (row_ > 0 ? 1 : 0); }
    bool isActions(const NSIndexPath& path) const { return row_ > 0 && path.row == row_; }
    /// The row of actions belongs to the entry above it.
    size_t entryAt(const NSIndexPath& path) const {
        return static_cast<size_t>(row_ > 0 && path.row >= row_ ? path.row - 1 : path.row);
    }
    /// The entry whose actions are open. None also while that row still slides away.
    std::optional<size_t> openEntry() const {
        return row_ > 0 ? std::optional(static_cast<size_t>(row_ - 1)) : std::nullopt;
    }
    /// Before the table is loaded again.
    void close() { row_ = 0; }

    void tapped(UITableView& table, const NSIndexPath& path,
                UITableViewScrollPosition place = UITableViewScrollPosition::None) {
        table.deselectRowAtIndexPath(path, true);
        if (isActions(path)) return;
        const int wanted = static_cast<int>(entryAt(path)) + 1;
        if (wanted == row_ && TouchDispatcher::isSecondTapAnswered()) return;  // a double click opens, too
        table.beginUpdates();
        const int before = std::exchange(row_, wanted == row_ ? 0 : wanted);
        if (before > 0) table.deleteRowsAtIndexPaths({{0, before}}, UITableViewRowAnimation::Right);
        if (row_ > 0) table.insertRowsAtIndexPaths({{0, row_}}, UITableViewRowAnimation::Left);
        table.endUpdates();
        if (row_ > 0) table.scrollToRowAtIndexPath({0, row_}, place, true);
    }

  private:
    int row_ = 0;  // 0: none is open
};
