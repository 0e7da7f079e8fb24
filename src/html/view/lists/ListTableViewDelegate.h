// Runs the native table of a list. Its rows are, in this order and as far as they are there: the top strip,
// the header, the items, the footer, the bottom strip.
//
// It shows the items as they were at the last refresh, whatever scripts have done to the list since. A row
// that has never been seen counts as high as the one that had its place, or else as the template; the table
// corrects that when it comes into sight.
#pragma once

#include <deque>
#include <vector>

#include "html/view/lists/ListItem.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UITableViewController.h"
#include "platform/views/UIGestureRecognizer.h"
#include "platform/views/WheelTarget.h"

class ListView;

class ListTableViewDelegate : public UITableViewController,
                              public UIGestureRecognizerDelegate,
                              public WheelBeyondEdge {
  public:
    explicit ListTableViewDelegate(ListView& list);

    /// They appear with the next reload. The first "same" ones are those that it has already.
    void setItems(const std::deque<JRef<ListItem*>>& items, size_t same) {
        items_.resize(std::min(same, items_.size()));
        items_.insert(items_.end(), items.begin() + static_cast<std::ptrdiff_t>(items_.size()), items.end());
    }
    const std::deque<JRef<ListItem*>>& items() const { return items_; }
    /// Whether it is, or stands around, the field that is typed in.
    static bool holdsKeyboard(const UIView* view);
    void reload(int growthAbove = 0);
    /// After a layout of the list: header and footer may have come or gone, and rows may have other heights.
    void followLayout();
    void showNeighbourOf(const ListRow& row, bool after);
    /// Negative for the rows above the items.
    int getTrueIndexOfItem(int row) const { return row - static_cast<int>(above_.size()); }

  private:
    enum class Part { TopStrip, Header, Footer, BottomStrip };
    std::vector<Part> partsAbove() const;
    std::vector<Part> partsBelow() const;
    /// Null for the other rows.
    ListItem* itemAt(int row) const;
    /// Of a row that is no item.
    std::shared_ptr<UIView> partViewAt(int row);
    /// Of any row; null for an empty one.
    std::shared_ptr<UIView> viewAt(int row);
    /// The row whose field has the keyboard; -1: none.
    int rowTypedIn();
    int rowCount() const { return static_cast<int>(above_.size() + items_.size() + below_.size()); }

    void loadView() override;
    int numberOfRowsInSection(UITableView&, int) override;
    CGFloat heightForRowAtIndexPath(UITableView&, const NSIndexPath& path) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    bool gestureRecognizerShouldReceiveTouch(UIGestureRecognizer&, UITouch& touch) override;

    void scrollViewWillBeginDragging(UIScrollView&) override;
    void scrollViewDidScroll(UIScrollView& table) override;
    void scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) override;
    void scrollViewWillBeginDecelerating(UIScrollView& table) override;
    void scrollViewDidEndDecelerating(UIScrollView& table) override;
    /// A list that is shorter than its place has no way to go, and yet there may be more to load.
    bool wheelTurnedBeyond(CGPoint way) override;
    void report(bool dragEnded, bool atRest);

    /// Builds one row near the screen that isn't built yet, and the next one on the run loop's next turn.
    void initListDataWithThread();
    void stopPreparing();

    WeakRef<ListView> list_;
    std::deque<JRef<ListItem*>> items_;
    std::vector<int> heights_;  // of what stood in each item's place at the last measuring; -1: never seen
    std::vector<Part> above_, below_;
    RunLoop::CallId preparingCall_ = 0;
    RunLoop::CallId wheelCall_ = 0;
    bool runsAfterFinger_ = false;
    bool runsByWheel_ = false;
};
