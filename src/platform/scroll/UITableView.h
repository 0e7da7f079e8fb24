// A list of rows in sections, of which only those on the screen exist as views. All heights are asked first;
// then cells are asked for, and used again, as rows come into sight.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/scroll/UIScrollView.h"
#include "platform/scroll/UITableViewCell.h"

class UITableView;

struct NSIndexPath {
    int section = 0;
    int row = 0;
    static NSIndexPath indexPathForRow(int row, int section) { return {section, row}; }
    auto operator<=>(const NSIndexPath&) const = default;
};

enum class UITableViewRowAnimation { Fade = 0, Right = 1, Left = 2, Top = 3, Bottom = 4, None = 5 };
enum class UITableViewScrollPosition { None, Top, Middle, Bottom };
enum class UITableViewCellSeparatorStyle { None, SingleLine };

/// Methods whose first part only names the table are called by their second part.
class UITableViewDataSource {
  public:
    virtual int numberOfSectionsInTableView(UITableView&) { return 1; }
    virtual int numberOfRowsInSection(UITableView&, int section) = 0;
    virtual std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView&, const NSIndexPath&) = 0;
    /// Letters down the right edge; a tap on one goes to the section answered below.
    virtual std::vector<std::string> sectionIndexTitlesForTableView(UITableView&) { return {}; }
    virtual int sectionForSectionIndexTitle(UITableView&, const std::string& /*title*/, int index) {
        return index;
    }
    /// Whether the user may delete the row, by a swipe or in the editing mode.
    virtual bool canEditRowAtIndexPath(UITableView&, const NSIndexPath&) { return false; }
    /// The user has deleted it: the source takes it out of its data and out of the table.
    virtual void commitDeletionOfRowAtIndexPath(UITableView&, const NSIndexPath&) {}

  protected:
    ~UITableViewDataSource() = default;
};

class UITableViewDelegate : public UIScrollViewDelegate {
  public:
    /// Negative: the table's own row height.
    virtual CGFloat heightForRowAtIndexPath(UITableView&, const NSIndexPath&) { return -1; }
    virtual CGFloat heightForHeaderInSection(UITableView&, int /*section*/) { return 0; }
    virtual std::shared_ptr<UIView> viewForHeaderInSection(UITableView&, int /*section*/) { return {}; }
    virtual void didSelectRowAtIndexPath(UITableView&, const NSIndexPath&) {}

  protected:
    ~UITableViewDelegate() = default;
};

class UITableView : public UIScrollView {
  public:
    explicit UITableView(const CGRect& frame = {});
    ~UITableView() override;

    void setDataSource(WeakRef<UITableViewDataSource> source);
    void setDelegate(WeakRef<UITableViewDelegate> delegate);

    /// Asks everything anew. What is seen stays in place as far as it can, given by how much the rows above
    /// it grew.
    void reloadData(CGFloat growthAbove = 0);
    CGSize contentSize() const;  // measured first, if something has changed
    CGFloat rowHeight() const { return rowHeight_; }
    void setRowHeight(CGFloat height);
    /// On: the delegate may answer guesses, as it is asked again for the rows that have a cell.
    void setCorrectsRowHeights(bool corrects) { correctsHeights_ = corrects; }
    void setSeparatorStyle(UITableViewCellSeparatorStyle style);
    void setSeparatorColor(const UIColor& color);
    void setSectionIndexColor(const UIColor& color);
    /// Above the first row and below the last one; their height counts, their width is the table's.
    void setTableHeaderView(const std::shared_ptr<UIView>& view);
    void setTableFooterView(const std::shared_ptr<UIView>& view);
    void setAllowsSelection(bool allows) { allowsSelection_ = allows; }

    /// While editing, every row that may be deleted shows a button for it.
    bool isEditing() const { return editing_; }
    void setEditing(bool editing, bool animated);

    /// A cell that left the screen, or none.
    std::shared_ptr<UITableViewCell> dequeueReusableCellWithIdentifier(const std::string& identifier);
    /// The cell of a row on the screen, or none.
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(const NSIndexPath& path) const;
    /// From top to bottom.
    std::vector<std::shared_ptr<UITableViewCell>> visibleCells() const;
    std::vector<NSIndexPath> indexPathsForVisibleRows() const;
    std::optional<NSIndexPath> indexPathForCell(const UITableViewCell* cell) const;
    std::optional<NSIndexPath> indexPathForRowAtPoint(CGPoint point) const;
    int numberOfSections() const;
    int numberOfRowsInSection(int section) const;
    /// In the content's coordinates; empty for a row that doesn't exist.
    CGRect rectForRowAtIndexPath(const NSIndexPath& path) const;
    void scrollToRowAtIndexPath(const NSIndexPath& path, UITableViewScrollPosition position, bool animated);

    /// The source must answer with the new rows when the (outermost) update ends.
    void beginUpdates();
    void endUpdates();
    void insertRowsAtIndexPaths(const std::vector<NSIndexPath>& paths, UITableViewRowAnimation animation);
    void deleteRowsAtIndexPaths(const std::vector<NSIndexPath>& paths, UITableViewRowAnimation animation);
    void reloadRowsAtIndexPaths(const std::vector<NSIndexPath>& paths, UITableViewRowAnimation animation);
    std::optional<NSIndexPath> indexPathForSelectedRow() const { return selected_; }
    void selectRowAtIndexPath(const NSIndexPath& path, bool animated);
    void deselectRowAtIndexPath(const NSIndexPath& path, bool animated);

    void layoutSubviews() override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  protected:
    void didScroll() override;
    void didMoveToWindow() override;
    void drawOver(const CGRect& dirty, CGContext& context) override;

  private:
    /// Where the rows of a section lie, from the top of the content.
    struct Section {
        CGFloat top = 0;            // of its header
        std::vector<CGFloat> rows;  // the top of each row, then the bottom of the last one
    };
    class IndexStrip;
    class DeleteSwipe;
    /// A row that stays in place while others change around it.
    struct Anchor {
        NSIndexPath path;
        CGFloat top = 0;  // where it lay before the change
    };
    using Cells = std::map<NSIndexPath, std::shared_ptr<UITableViewCell>>;
    void measure(CGFloat growthAbove = 0, const std::optional<Anchor>& anchor = {});
    void measureIfStale();
    std::optional<Anchor> topRow() const;
    template <class Use>
    void forRowsIn(CGFloat top, CGFloat bottom, Use use) const;
    void placeCells();
    void fillScreen();
    bool correctHeights(std::optional<NSIndexPath> held);
    void placeFixedViews();
    void placeLetters(std::vector<std::string> letters);
    void finishUpdates();
    void recycle(const std::shared_ptr<UITableViewCell>& cell);
    void press(std::optional<NSIndexPath> path);
    void watchForSwipes();
    bool canEdit(const NSIndexPath& path);
    void offerDeletion(std::optional<NSIndexPath> row);
    void showEditing(const NSIndexPath& path, UITableViewCell& cell, bool animated);

    WeakRef<UITableViewDataSource> dataSource_;
    WeakRef<UITableViewDelegate> tableDelegate_;
    std::vector<Section> sections_;
    Cells cells_;  // those on the screen
    std::map<std::string, std::vector<std::shared_ptr<UITableViewCell>>> spare_;
    std::map<int, std::shared_ptr<UIView>> sectionHeaders_;
    std::shared_ptr<UIView> headerView_, footerView_;
    std::shared_ptr<IndexStrip> indexStrip_;
    std::optional<NSIndexPath> selected_, pressed_;
    CGPoint touchedAt_;                                       // on the screen, where the finger came down
    std::optional<NSIndexPath> offered_;                      // was swiped and shows its delete button
    std::vector<NSIndexPath> inserted_, deleted_, reloaded_;  // since beginUpdates
    UIColor separatorColor_ = UIColor::colorWithWhite(0.88, 1);
    UIColor indexColor_ = UIColor::grayColor();
    CGFloat rowHeight_ = 44;
    CGFloat measuredWidth_ = -1;
    int updates_ = 0;
    bool updateMoves_ = false;  // one of the changes asked for an animation
    bool separators_ = true;
    bool editing_ = false;
    bool correctsHeights_ = false;
    bool allowsSelection_ = true;
    bool stale_ = true;  // the source must be asked before the next layout
    bool placing_ = false;
};
