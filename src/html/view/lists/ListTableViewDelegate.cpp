#include "html/view/lists/ListTableViewDelegate.h"

#include "event/ViewEvents.h"
#include "html/view/lists/ListView.h"

namespace {
constexpr int RoomAfterLastItem = 10;
// A row of no height would never come into sight. Sums with this one are exact.
constexpr CGFloat LeastHeight = 1.0 / 8192;
constexpr int RowsPreparedAhead = 8;  // on each side of the screen
constexpr const char* CellKind = "row";
constexpr double WheelRest = 0.15;  // seconds after its last notch
}  // namespace

ListTableViewDelegate::ListTableViewDelegate(ListView& list) : list_(&list) {}

void ListTableViewDelegate::loadView() {
    UITableViewController::loadView();
    const auto table = tableView();
    table->setSeparatorStyle(UITableViewCellSeparatorStyle::None);
    table->setBackgroundColor(UIColor::clearColor());
    table->setAllowsSelection(false);
    table->setCorrectsRowHeights(true);
    // It never recognises anything: it is only asked about each touch before the views of the row get it.
    const auto watcher = std::make_shared<UITapGestureRecognizer>(this, [](UIGestureRecognizer&) {});
    watcher->setDelegate(this);
    table->addGestureRecognizer(watcher);
}

// ---- Rows

std::vector<ListTableViewDelegate::Part> ListTableViewDelegate::partsAbove() const {
    std::vector<Part> parts;
    if (list_->pullStrips().top.isShown()) parts.push_back(Part::TopStrip);
    if (list_->getHeader()) parts.push_back(Part::Header);
    return parts;
}

std::vector<ListTableViewDelegate::Part> ListTableViewDelegate::partsBelow() const {
    std::vector<Part> parts;
    if (list_->getFooter()) parts.push_back(Part::Footer);
    if (list_->pullStrips().bottom.isShown()) parts.push_back(Part::BottomStrip);
    return parts;
}

void ListTableViewDelegate::reload(int growthAbove) {
    above_ = partsAbove();
    below_ = partsBelow();
    // A field loses the keyboard when its cell is reloaded, and a search field refreshes at every letter.
    // Its cell only moves to where the row stands now.
    const auto table = tableView();
    std::vector<NSIndexPath> seen = table->indexPathsForVisibleRows();
    const int typedIn = rowTypedIn();
    const auto kept = std::ranges::find_if(seen, [&](const NSIndexPath& path) {
        return typedIn >= 0 && holdsKeyboard(table->cellForRowAtIndexPath(path).get());
    });
    if (kept == seen.end()) return table->reloadData(growthAbove);
    const int distance = typedIn - kept->row;
    seen.erase(kept);
    std::vector<NSIndexPath> rowsAbove;
    for (int row = 0; row < std::abs(distance); ++row) rowsAbove.push_back({0, row});
    table->beginUpdates();
    table->reloadRowsAtIndexPaths(seen, UITableViewRowAnimation::None);
    if (distance > 0) table->insertRowsAtIndexPaths(rowsAbove, UITableViewRowAnimation::None);
    if (distance < 0) table->deleteRowsAtIndexPaths(rowsAbove, UITableViewRowAnimation::None);
    table->endUpdates();
    table->setNeedsLayout();
}

bool ListTableViewDelegate::holdsKeyboard(const UIView* view) {
    const auto* field = dynamic_cast<const UIView*>(UIResponder::firstResponder());
    return field && view && field->isDescendantOfView(view);
}

int ListTableViewDelegate::rowTypedIn() {
    for (int row = 0; holdsKeyboard(tableView().get()) && row < rowCount(); ++row) {
        const ListItem* item = itemAt(row);
        const auto shown = !item ? partViewAt(row) : item->row ? item->row->sysView : nullptr;
        if (holdsKeyboard(shown.get())) return row;
    }
    return -1;
}

void ListTableViewDelegate::followLayout() {
    if (above_ != partsAbove() || below_ != partsBelow()) reload();
    tableView()->setNeedsLayout();
}

void ListTableViewDelegate::showNeighbourOf(const ListRow& row, bool after) {
    const auto own =
        std::ranges::find(items_, &row, [](const JRef<ListItem*>& item) { return item->row.get(); });
    if (own == items_.end()) return;
    const int place = static_cast<int>(above_.size() + (own - items_.begin())) + (after ? 1 : -1);
    tableView()->scrollToRowAtIndexPath({0, place}, UITableViewScrollPosition::None, false);
    tableView()->layoutIfNeeded();
}

ListItem* ListTableViewDelegate::itemAt(int row) const {
    const int index = getTrueIndexOfItem(row);
    return index >= 0 && index < static_cast<int>(items_.size()) ? items_[index].get() : nullptr;
}

std::shared_ptr<UIView> ListTableViewDelegate::partViewAt(int row) {
    if (row < 0 || row >= rowCount()) return nullptr;
    const int index = getTrueIndexOfItem(row), width = list_->rect.width;
    const Part part = index < 0 ? above_[row] : below_[index - items_.size()];
    if (part == Part::TopStrip) return list_->pullStrips().top.nativeView(width);
    if (part == Part::BottomStrip) return list_->pullStrips().bottom.nativeView(width);
    ListRow* shown = part == Part::Header ? list_->getHeader() : list_->getFooter();
    if (!shown) return nullptr;
    shown->prepare(width);
    return shown->sysView;
}

std::shared_ptr<UIView> ListTableViewDelegate::viewAt(int row) {
    ListItem* item = itemAt(row);
    if (!item) return partViewAt(row);
    const ListRow* built = list_->ensureViewIsReady(*item);
    return built ? built->sysView : nullptr;
}

int ListTableViewDelegate::numberOfRowsInSection(UITableView&, int) {
    heights_.resize(items_.size(), -1);
    return list_ ? rowCount() : 0;
}

CGFloat ListTableViewDelegate::heightForRowAtIndexPath(UITableView&, const NSIndexPath& path) {
    if (!list_) return 0;
    ListItem* item = itemAt(path.row);
    if (!item) {
        const std::shared_ptr<UIView> part = partViewAt(path.row);
        return part ? std::max(LeastHeight, part->frame().size.height) : 0;
    }
    if (item->row && item->row->isInTable()) {
        item->row->prepare(list_->rect.width);
        item->height = item->row->rect.height;
    }
    const auto place = static_cast<size_t>(getTrueIndexOfItem(path.row));
    if (heights_.size() <= place) heights_.resize(place + 1, -1);
    int& known = heights_[place];
    CGFloat height = item->height;
    if (item->height >= 0)
        known = item->height;
    else  // a guess by which a list that is filled anew stays where its reader is
        height = std::max<CGFloat>(LeastHeight, known >= 0 ? known : list_->expectedRowHeight());
    return height + (path.row == rowCount() - 1 ? RoomAfterLastItem : 0);
}

std::shared_ptr<UITableViewCell> ListTableViewDelegate::cellForRowAtIndexPath(UITableView& table,
                                                                              const NSIndexPath& path) {
    auto cell = table.dequeueReusableCellWithIdentifier(CellKind);
    if (!cell) cell = std::make_shared<UITableViewCell>(UITableViewCellStyle::Default, CellKind);
    cell->removeAllSubviews();
    if (const std::shared_ptr<UIView> content = list_ ? viewAt(path.row) : nullptr) cell->addSubview(content);
    return cell;
}

bool ListTableViewDelegate::gestureRecognizerShouldReceiveTouch(UIGestureRecognizer&, UITouch& touch) {
    const auto table = tableView();
    const std::optional<NSIndexPath> path = table->indexPathForRowAtPoint(touch.locationInView(table.get()));
    if (path && list_) list_->itemWasTouched(itemAt(path->row));
    return false;
}

// ---- Scrolling

void ListTableViewDelegate::report(bool dragEnded, bool atRest) {
    if (!list_) return;
    const auto self = shared_from_this();
    ScrollEvent event(tableView().get(), dragEnded, atRest);
    list_->handleEvent(event);
}

void ListTableViewDelegate::scrollViewWillBeginDragging(UIScrollView&) {
    stopPreparing();
}

void ListTableViewDelegate::scrollViewDidScroll(UIScrollView& table) {
    report(!table.isDragging(), !table.isDragging() && !table.isDecelerating() && !runsAfterFinger_);
}

void ListTableViewDelegate::scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) {
    runsAfterFinger_ = willDecelerate;
    const auto self = shared_from_this();
    report(true, !willDecelerate);
    // A script that has moved the content itself leaves nothing to run on.
    RunLoop::main().callAfter(0, this, [this] { runsAfterFinger_ = false; });
}

void ListTableViewDelegate::scrollViewWillBeginDecelerating(UIScrollView& table) {
    stopPreparing();
    const CGRect seen = table.bounds();
    runsByWheel_ = !runsAfterFinger_ && seen.origin.y >= 0 && seen.bottom() < table.contentSize().height;
}

void ListTableViewDelegate::scrollViewDidEndDecelerating(UIScrollView& table) {
    const auto self = shared_from_this();
    table.setNeedsLayout();  // the content may have shrunk on the way
    report(true, true);
    if (std::exchange(runsByWheel_, false) && list_) list_->wheelHasStopped();
    stopPreparing();
    preparingCall_ = RunLoop::main().callAfter(0, this, [this] { initListDataWithThread(); });
}

bool ListTableViewDelegate::wheelTurnedBeyond(CGPoint way) {
    const bool isShort = tableView()->contentSize().height <= tableView()->bounds().size.height;
    if (!list_ || !isShort || way.y <= 0 || isEmpty(list_->pullStrips().bottom.script)) return false;
    RunLoop::main().cancel(wheelCall_);
    wheelCall_ = RunLoop::main().callAfter(WheelRest, this, [this] {
        if (list_) list_->wheelHasStopped();
    });
    return true;
}

void ListTableViewDelegate::stopPreparing() {
    RunLoop::main().cancel(std::exchange(preparingCall_, 0));
}

void ListTableViewDelegate::initListDataWithThread() {
    preparingCall_ = 0;
    const std::vector<NSIndexPath> seen = tableView()->indexPathsForVisibleRows();
    if (seen.empty() || !list_) return;
    for (int distance = 1; distance <= RowsPreparedAhead; ++distance) {
        for (const int row : {seen.back().row + distance, seen.front().row - distance}) {
            ListItem* item = itemAt(row);
            if (!item || item->row) continue;
            if (!list_->ensureViewIsReady(*item)) return;
            preparingCall_ = RunLoop::main().callAfter(0, this, [this] { initListDataWithThread(); });
            return;
        }
    }
}
