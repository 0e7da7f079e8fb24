#include "platform/scroll/UITableView.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/controls/UIControl.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIFont.h"
#include "platform/scroll/TableIndex.h"
#include "platform/views/Display.h"

namespace {
constexpr double updateTime = 0.3;
constexpr CGFloat indexWidth = 24;
constexpr CGFloat longestTapWay = 10;  // a finger that moves further doesn't mean the row
constexpr size_t mostSpare = 32;       // cells of one kind kept for later
}  // namespace

/// Letters down the right edge that lead to their sections.
class UITableView::IndexStrip : public UIControl {
  public:
    std::vector<std::string> letters;
    UIColor color;
    std::function<void(int)> chosen;

    void drawRect(const CGRect&, CGContext& context) override {
        const CGFloat height = bounds().size.height / std::max(1.0, static_cast<CGFloat>(letters.size()));
        const UIFont font = UIFont::boldSystemFontOfSize(std::clamp(height - 2, 6.0, 11.0));
        context.setFillColor(color);
        for (size_t i = 0; i < letters.size(); ++i) {
            const CGFloat top = static_cast<CGFloat>(i) * height + (height - font.lineHeight()) / 2;
            const CGRect place{0, top, indexWidth, font.lineHeight()};
            if (letters[i] == UITableViewIndexSearch)
                drawGlass(context, {indexWidth / 2, place.origin.y + place.size.height / 2});
            else
                context.drawText(letters[i], place, font, UILineBreakModeClip, UITextAlignmentCenter, 1);
        }
    }
    void touchesBegan(const UITouchSet& touches, UIEvent&) override { choose(touches); }
    void touchesMoved(const UITouchSet& touches, UIEvent&) override { choose(touches); }
    void touchesEnded(const UITouchSet&, UIEvent&) override {}
    void touchesCancelled(const UITouchSet&, UIEvent&) override {}
    bool holdsDrag() const override { return true; }
    bool standsStill(bool) const override { return true; }

  private:
    void drawGlass(CGContext& context, CGPoint middle) const {
        CGPath glass = CGPath::withEllipse({middle.x - 4, middle.y - 4, 6, 6});
        glass.moveTo({middle.x + 1, middle.y + 1});
        glass.lineTo({middle.x + 4, middle.y + 4});
        context.setStrokeColor(color);
        context.setLineWidth(1.4);
        context.strokePath(glass);
    }
    void choose(const UITouchSet& touches) {
        if (letters.empty()) return;
        const CGFloat at = touches.front()->locationInView(this).y / bounds().size.height;
        const int last = static_cast<int>(letters.size()) - 1;
        chosen(std::clamp(static_cast<int>(at * static_cast<CGFloat>(letters.size())), 0, last));
    }
};

UITableView::UITableView(const CGRect& frame) : UIScrollView(frame) {
    setBackgroundColor(UIColor::whiteColor());
    setAlwaysBounceVertical(true);
    watchForSwipes();
}

UITableView::~UITableView() = default;

void UITableView::setDataSource(WeakRef<UITableViewDataSource> source) {
    dataSource_ = source;
    stale_ = true;
    setNeedsLayout();
}

void UITableView::setDelegate(WeakRef<UITableViewDelegate> delegate) {
    tableDelegate_ = delegate;
    UIScrollView::setDelegate(delegate);
    stale_ = true;
    setNeedsLayout();
}

void UITableView::setRowHeight(CGFloat height) {
    rowHeight_ = height;
    stale_ = true;
    setNeedsLayout();
}
void UITableView::setSeparatorStyle(UITableViewCellSeparatorStyle style) {
    separators_ = style != UITableViewCellSeparatorStyle::None;
    setNeedsDisplay();
}
void UITableView::setSeparatorColor(const UIColor& color) {
    separatorColor_ = color;
    setNeedsDisplay();
}
void UITableView::setSectionIndexColor(const UIColor& color) {
    indexColor_ = color;
    if (!indexStrip_) return;
    indexStrip_->color = color;
    indexStrip_->setNeedsDisplay();
}

static void replaceSubview(UIView& parent, std::shared_ptr<UIView>& place,
                           const std::shared_ptr<UIView>& view) {
    if (place && place != view) place->removeFromSuperview();
    place = view;
    if (view) parent.insertSubview(view, 0);
}

void UITableView::setTableHeaderView(const std::shared_ptr<UIView>& view) {
    replaceSubview(*this, headerView_, view);
    stale_ = true;
}
void UITableView::setTableFooterView(const std::shared_ptr<UIView>& view) {
    replaceSubview(*this, footerView_, view);
    stale_ = true;
}

// ---- Where the rows lie

void UITableView::measure(CGFloat growthAbove, const std::optional<Anchor>& anchor) {
    const auto self = weak_from_this().lock();
    stale_ = false;
    measuredWidth_ = bounds().size.width;
    CGFloat y = headerView_ ? headerView_->frame().size.height : 0;
    std::vector<Section> sections;
    const int count = dataSource_ ? dataSource_->numberOfSectionsInTableView(*this) : 0;
    for (int i = 0; i < count && dataSource_; ++i) {
        Section section;
        section.top = y;
        if (tableDelegate_) y += std::max(0.0, tableDelegate_->heightForHeaderInSection(*this, i));
        const int rows = dataSource_->numberOfRowsInSection(*this, i);
        section.rows.reserve(static_cast<size_t>(std::max(rows, 0)) + 1);
        section.rows.push_back(y);
        for (int row = 0; row < rows; ++row) {
            const CGFloat height =
                tableDelegate_ ? tableDelegate_->heightForRowAtIndexPath(*this, {i, row}) : -1;
            section.rows.push_back(y += height < 0 ? rowHeight_ : height);
        }
        sections.push_back(std::move(section));
    }
    sections_ = std::move(sections);
    placeLetters(dataSource_ ? dataSource_->sectionIndexTitlesForTableView(*this)
                             : std::vector<std::string>());
    if (footerView_) y += footerView_->frame().size.height;
    const CGRect kept = anchor ? rectForRowAtIndexPath(anchor->path) : CGRect();
    if (!kept.isEmpty()) growthAbove = kept.origin.y - anchor->top;
    changeContent({bounds().size.width, y}, contentInset(), {0, growthAbove});
}

void UITableView::measureIfStale() {
    if (stale_) measure();
}

CGSize UITableView::contentSize() const {
    const_cast<UITableView*>(this)->measureIfStale();
    return UIScrollView::contentSize();
}

int UITableView::numberOfSections() const {
    const_cast<UITableView*>(this)->measureIfStale();
    return static_cast<int>(sections_.size());
}

int UITableView::numberOfRowsInSection(int section) const {
    return section >= 0 && section < numberOfSections()
               ? static_cast<int>(sections_[static_cast<size_t>(section)].rows.size()) - 1
               : 0;
}

CGRect UITableView::rectForRowAtIndexPath(const NSIndexPath& path) const {
    if (path.row < 0 || path.row >= numberOfRowsInSection(path.section)) return {};
    const auto& rows = sections_[static_cast<size_t>(path.section)].rows;
    const size_t row = static_cast<size_t>(path.row);
    return {0, rows[row], bounds().size.width, rows[row + 1] - rows[row]};
}

/// Calls use(path) for every row that meets the stretch, from top to bottom.
template <class Use>
void UITableView::forRowsIn(CGFloat top, CGFloat bottom, Use use) const {
    for (size_t i = 0; i < sections_.size(); ++i) {
        const auto& rows = sections_[i].rows;
        if (rows.back() <= top || rows.front() >= bottom) continue;
        size_t row = static_cast<size_t>(std::upper_bound(rows.begin(), rows.end(), top) - rows.begin());
        for (row = row > 0 ? row - 1 : 0; row + 1 < rows.size() && rows[row] < bottom; ++row)
            if (rows[row + 1] > top) use(NSIndexPath{static_cast<int>(i), static_cast<int>(row)});
    }
}

std::optional<NSIndexPath> UITableView::indexPathForRowAtPoint(CGPoint point) const {
    std::optional<NSIndexPath> found;
    forRowsIn(point.y, point.y + 1e-6, [&](const NSIndexPath& path) { found = path; });
    return found;
}

// ---- Cells

std::shared_ptr<UITableViewCell> UITableView::dequeueReusableCellWithIdentifier(
    const std::string& identifier) {
    const auto kind = spare_.find(identifier);
    if (kind == spare_.end()) return {};
    // Under a finger a cell goes on meaning the row that it showed.
    std::erase_if(kind->second, [](const auto& cell) { return Display::main().isPressed(*cell); });
    if (kind->second.empty()) return {};
    auto cell = kind->second.back();
    kind->second.pop_back();
    cell->prepareForReuse();
    return cell;
}

void UITableView::recycle(const std::shared_ptr<UITableViewCell>& cell) {
    cell->removeFromSuperview();
    cell->setHighlighted(false, false);
    cell->setSelected(false, false);
    auto& kind = spare_[cell->reuseIdentifier()];
    if (!cell->reuseIdentifier().empty() && kind.size() < mostSpare) kind.push_back(cell);
}

std::shared_ptr<UITableViewCell> UITableView::cellForRowAtIndexPath(const NSIndexPath& path) const {
    const auto cell = cells_.find(path);
    return cell == cells_.end() ? nullptr : cell->second;
}

std::vector<std::shared_ptr<UITableViewCell>> UITableView::visibleCells() const {
    std::vector<std::shared_ptr<UITableViewCell>> cells;
    for (const auto& [path, cell] : cells_) cells.push_back(cell);
    return cells;
}

std::vector<NSIndexPath> UITableView::indexPathsForVisibleRows() const {
    std::vector<NSIndexPath> paths;
    for (const auto& [path, cell] : cells_) paths.push_back(path);
    return paths;
}

std::optional<NSIndexPath> UITableView::indexPathForCell(const UITableViewCell* wanted) const {
    for (const auto& [path, cell] : cells_)
        if (cell.get() == wanted) return path;
    return {};
}

void UITableView::reloadData(CGFloat growthAbove) {
    for (const auto& [path, cell] : std::exchange(cells_, {})) recycle(cell);
    for (const auto& [section, view] : std::exchange(sectionHeaders_, {}))
        if (view) view->removeFromSuperview();  // a header may be mere space
    selected_.reset();
    pressed_.reset();
    offered_.reset();
    // Who changes one row after the other has them measured once, when it counts.
    stale_ = true;
    if (growthAbove != 0) measure(growthAbove);
    setNeedsLayout();
}

/// The first row that is seen: it stays where it is while others change. At rest at the top there is none, so
/// that new rows are seen there.
std::optional<UITableView::Anchor> UITableView::topRow() const {
    const bool isAtTop = !isDragging() && !isDecelerating() && contentOffset().y <= -contentInset().top;
    if (isAtTop || cells_.empty()) return std::nullopt;
    const NSIndexPath& path = cells_.begin()->first;
    return Anchor{path, rectForRowAtIndexPath(path).origin.y};
}

void UITableView::layoutSubviews() {
    if (stale_ || measuredWidth_ != bounds().size.width) measure(0, stale_ ? std::nullopt : topRow());
    UIScrollView::layoutSubviews();
    placeCells();
    placeFixedViews();
}

/// Out of sight its rows may have other heights, or none, and it would run on to another place.
void UITableView::didMoveToWindow() {
    if (!window()) stopRun();
}

void UITableView::didScroll() {
    if (stale_) return;
    placeCells();
    placeFixedViews();
}

void UITableView::placeCells() {
    if (placing_ || !dataSource_) return;
    placing_ = true;
    const auto self = weak_from_this().lock();
    const std::optional<NSIndexPath> held =
        cells_.empty() ? std::nullopt : std::optional(cells_.begin()->first);
    do {
        fillScreen();
    } while (correctsHeights_ && correctHeights(held));
    placing_ = false;
}

/// Asks the rows on the screen for their heights again; false when they all fit. The held row doesn't move.
bool UITableView::correctHeights(std::optional<NSIndexPath> held) {
    CGFloat growth = 0, growthAbove = 0;
    bool hasChanged = false;
    for (const NSIndexPath& path : indexPathsForVisibleRows()) {
        const CGFloat height = tableDelegate_ ? tableDelegate_->heightForRowAtIndexPath(*this, path) : -1;
        const CGFloat more = height - rectForRowAtIndexPath(path).size.height;
        if (height < 0 || std::abs(more) < 0.01 || !cells_.contains(path)) continue;
        hasChanged = true;
        growth += more;
        if (held && path < *held) growthAbove += more;
        auto section = sections_.begin() + path.section;
        const auto move = [more](CGFloat& y) { y += more; };
        std::for_each(section->rows.begin() + path.row + 1, section->rows.end(), move);
        while (++section != sections_.end()) {
            move(section->top);
            std::ranges::for_each(section->rows, move);
        }
    }
    if (!hasChanged) return false;
    changeContent({contentSize().width, contentSize().height + growth}, contentInset(), {0, growthAbove});
    return true;
}

void UITableView::fillScreen() {
    const auto rowsSeen = [this] {
        std::vector<NSIndexPath> paths;
        const CGRect seen = bounds();
        forRowsIn(seen.origin.y, seen.bottom(), [&](const NSIndexPath& path) { paths.push_back(path); });
        return paths;
    };
    std::vector<NSIndexPath> wanted = rowsSeen();
    std::vector<std::shared_ptr<UITableViewCell>> gone;
    std::erase_if(cells_, [&](const auto& entry) {
        const bool isGone = !std::binary_search(wanted.begin(), wanted.end(), entry.first);
        if (isGone) gone.push_back(entry.second);
        return isGone;
    });
    // The end of an edit in one of them may change the rows.
    for (const auto& cell : gone) recycle(cell);
    if (!gone.empty()) {
        measureIfStale();
        wanted = rowsSeen();
    }
    for (const NSIndexPath& path : wanted) {
        auto cell = cellForRowAtIndexPath(path);
        const bool isNew = !cell;
        if (isNew && dataSource_) cell = dataSource_->cellForRowAtIndexPath(*this, path);
        if (!cell) continue;
        if (isNew) {
            // A new cell doesn't glide in from where it was used last.
            const bool animated = areAnimationsEnabled();
            setAnimationsEnabled(false);
            cell->setFrame(rectForRowAtIndexPath(path));
            setAnimationsEnabled(animated);
            cell->setSelected(selected_ == path, false);
            showEditing(path, *cell, false);
            cells_[path] = cell;
            insertSubview(cell, static_cast<int>(cells_.size()) - 1);
        } else {
            cell->setFrame(rectForRowAtIndexPath(path));
        }
    }
}

/// What stays in place while the rows scroll, and what stands before and after them.
void UITableView::placeFixedViews() {
    const CGRect seen = bounds();
    if (headerView_) headerView_->setFrame({0, 0, seen.size.width, headerView_->frame().size.height});
    if (footerView_) {
        const CGFloat height = footerView_->frame().size.height;
        const CGFloat top = sections_.empty() ? contentSize().height - height : sections_.back().rows.back();
        footerView_->setFrame({0, top, seen.size.width, height});
    }
    for (size_t i = 0; i < sections_.size(); ++i) {
        const int number = static_cast<int>(i);
        const Section& section = sections_[i];
        const CGFloat height = section.rows.front() - section.top;
        std::shared_ptr<UIView>& view = sectionHeaders_[number];
        const bool visible = height > 0 && section.top < seen.bottom() && section.rows.back() > seen.origin.y;
        if (!visible) {
            if (view) view->removeFromSuperview();
            sectionHeaders_.erase(number);
            continue;
        }
        if (!view && tableDelegate_) view = tableDelegate_->viewForHeaderInSection(*this, number);
        if (!view) continue;
        // The header of the section at the top stays until its rows are gone.
        const CGFloat top = std::min(std::max(section.top, seen.origin.y), section.rows.back() - height);
        view->setFrame({0, top, seen.size.width, height});
        if (view->superview() != this) addSubview(view);
    }
    if (!indexStrip_) return;
    indexStrip_->setFrame({seen.right() - indexWidth, seen.origin.y, indexWidth, seen.size.height});
    if (subviewAt(subviewCount() - 1) != indexStrip_) addSubview(indexStrip_);
}

void UITableView::placeLetters(std::vector<std::string> letters) {
    if (std::ranges::all_of(letters, &std::string::empty)) {
        if (indexStrip_) {
            indexStrip_->letters.clear();  // a finger may still be on it
            indexStrip_->removeFromSuperview();
        }
        indexStrip_.reset();
        return;
    }
    if (!indexStrip_) {
        indexStrip_ = std::make_shared<IndexStrip>();
        indexStrip_->chosen = [this](int index) {
            if (!dataSource_) return;
            const int section = dataSource_->sectionForSectionIndexTitle(
                *this, indexStrip_->letters[static_cast<size_t>(index)], index);
            if (section < 0 || section >= numberOfSections()) return;
            const CGFloat last = std::max(0.0, contentSize().height - bounds().size.height);
            setContentOffset(
                {contentOffset().x, std::min(sections_[static_cast<size_t>(section)].top, last)});
        };
    }
    indexStrip_->letters = std::move(letters);
    indexStrip_->color = indexColor_;
    indexStrip_->setNeedsDisplay();
}

void UITableView::drawOver(const CGRect& dirty, CGContext& context) {
    if (separators_ && !separatorColor_.isClear()) {
        context.setFillColor(separatorColor_);
        forRowsIn(dirty.origin.y - 1, dirty.bottom() + 1, [&](const NSIndexPath& path) {
            const CGRect row = rectForRowAtIndexPath(path);
            context.fillRect({0, row.bottom() - 1, row.size.width, 1});
        });
    }
    UIScrollView::drawOver(dirty, context);
}

// ---- Choosing rows

void UITableView::press(std::optional<NSIndexPath> path) {
    if (pressed_)
        if (const auto cell = cellForRowAtIndexPath(*pressed_)) cell->setHighlighted(false, false);
    pressed_ = path;
    if (pressed_)
        if (const auto cell = cellForRowAtIndexPath(*pressed_)) cell->setHighlighted(true, false);
}

void UITableView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    if (offered_) return offerDeletion({});  // a touch elsewhere only takes the offer back
    touchedAt_ = touches.front()->locationInView(nullptr);
    if (allowsSelection_) press(indexPathForRowAtPoint(touches.front()->locationInView(this)));
}
void UITableView::touchesMoved(const UITouchSet& touches, UIEvent&) {
    const CGPoint at = touches.front()->locationInView(nullptr);
    if (std::hypot(at.x - touchedAt_.x, at.y - touchedAt_.y) > longestTapWay) press({});
}
void UITableView::touchesCancelled(const UITouchSet&, UIEvent&) {
    press({});
}
void UITableView::touchesEnded(const UITouchSet& touches, UIEvent&) {
    const auto path = pressed_;
    press({});
    if (!path || indexPathForRowAtPoint(touches.front()->locationInView(this)) != path) return;
    const auto self = shared_from_this();
    selectRowAtIndexPath(*path, false);
    if (tableDelegate_) tableDelegate_->didSelectRowAtIndexPath(*this, *path);
}

void UITableView::selectRowAtIndexPath(const NSIndexPath& path, bool animated) {
    if (selected_) deselectRowAtIndexPath(*selected_, animated);
    selected_ = path;
    if (const auto cell = cellForRowAtIndexPath(path)) cell->setSelected(true, animated);
}

void UITableView::deselectRowAtIndexPath(const NSIndexPath& path, bool animated) {
    if (selected_ != path) return;
    selected_.reset();
    if (const auto cell = cellForRowAtIndexPath(path)) cell->setSelected(false, animated);
}

void UITableView::scrollToRowAtIndexPath(const NSIndexPath& path, UITableViewScrollPosition position,
                                         bool animated) {
    const CGRect row = rectForRowAtIndexPath(path);
    if (row.isEmpty()) return;
    if (position == UITableViewScrollPosition::None) return scrollRectToVisible(row, animated);
    const CGFloat free = bounds().size.height - row.size.height;
    const CGFloat above = position == UITableViewScrollPosition::Top      ? 0
                          : position == UITableViewScrollPosition::Middle ? free / 2
                                                                          : free;
    const CGFloat last = std::max(0.0, contentSize().height + contentInset().bottom - bounds().size.height);
    setContentOffset({contentOffset().x, std::clamp(row.origin.y - above, -contentInset().top, last)},
                     animated);
}

// ---- Updates

void UITableView::beginUpdates() {
    measureIfStale();
    ++updates_;
}

void UITableView::endUpdates() {
    if (updates_ > 0 && --updates_ == 0) finishUpdates();
}

void UITableView::insertRowsAtIndexPaths(const std::vector<NSIndexPath>& paths,
                                         UITableViewRowAnimation animation) {
    beginUpdates();
    inserted_.insert(inserted_.end(), paths.begin(), paths.end());
    updateMoves_ = updateMoves_ || animation != UITableViewRowAnimation::None;
    endUpdates();
}
void UITableView::deleteRowsAtIndexPaths(const std::vector<NSIndexPath>& paths,
                                         UITableViewRowAnimation animation) {
    beginUpdates();
    deleted_.insert(deleted_.end(), paths.begin(), paths.end());
    updateMoves_ = updateMoves_ || animation != UITableViewRowAnimation::None;
    endUpdates();
}
void UITableView::reloadRowsAtIndexPaths(const std::vector<NSIndexPath>& paths, UITableViewRowAnimation) {
    beginUpdates();
    reloaded_.insert(reloaded_.end(), paths.begin(), paths.end());
    endUpdates();
}

/// Deleted rows are counted as they were, inserted ones as they will be; all other rows keep their cells.
void UITableView::finishUpdates() {
    auto inserted = std::exchange(inserted_, {}), deleted = std::exchange(deleted_, {});
    const auto reloaded = std::exchange(reloaded_, {});
    const bool moves = std::exchange(updateMoves_, false);
    if (offered_) offerDeletion({});
    std::sort(inserted.begin(), inserted.end());
    std::sort(deleted.begin(), deleted.end());
    const auto isIn = [](const auto& list, const NSIndexPath& path) {
        return std::find(list.begin(), list.end(), path) != list.end();
    };
    const auto newPath = [&](NSIndexPath path) {
        const int row = path.row;
        for (const NSIndexPath& gone : deleted) path.row -= gone.section == path.section && gone.row < row;
        for (const NSIndexPath& added : inserted)
            path.row += added.section == path.section && added.row <= path.row;
        return path;
    };
    std::optional<Anchor> held = topRow();
    for (const auto& [path, cell] : cells_) {
        if (!held || !isDragging() || !isIn(deleted, held->path)) break;
        held = {path, rectForRowAtIndexPath(path).origin.y};  // a row under the finger doesn't move
    }
    if (held) held->path = newPath(held->path);

    Cells kept;
    for (const auto& [path, cell] : std::exchange(cells_, {})) {
        if (isIn(deleted, path) || isIn(reloaded, path))
            recycle(cell);
        else
            kept[newPath(path)] = cell;
    }
    cells_ = std::move(kept);
    if (selected_) selected_ = isIn(deleted, *selected_) ? std::nullopt : std::optional(newPath(*selected_));
    pressed_.reset();
    measure(0, held);
    animateWithDuration(moves && !isDragging() ? updateTime : 0, [this] { placeCells(); });
    placeFixedViews();
    setNeedsDisplay();
}
