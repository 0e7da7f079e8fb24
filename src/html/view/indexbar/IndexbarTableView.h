// The list of an index bar: sections of rows, a strip of index letters at the right edge, and a tip that
// shows the chosen letter large for a moment.
#pragma once

#include "html/view/indexbar/IndexbarTableViewCell.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UITableView.h"

class UILabel;

/// The page view of an index bar, which opens the tapped row's link.
class IndexbarOwner {
  public:
    virtual void didSelectRowAtIndexPath(const NSIndexPath& path) = 0;

  protected:
    ~IndexbarOwner() = default;
};

class IndexbarTableView : public UIView, public UITableViewDataSource, public UITableViewDelegate {
  public:
    IndexbarTableView(const CGRect& frame, IndexbarSections sections, IndexbarSettings settings);
    void setOwner(WeakRef<IndexbarOwner> owner) { owner_ = owner; }
    const std::shared_ptr<UITableView>& tableView() const { return table_; }

    /// Also shows changed data and settings.
    void resetFrame(const CGRect& frame);
    void showTipLabelWithTitle(const std::string& title);

    int numberOfSectionsInTableView(UITableView&) override { return static_cast<int>(sections_->size()); }
    int numberOfRowsInSection(UITableView&, int section) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    std::vector<std::string> sectionIndexTitlesForTableView(UITableView&) override;
    int sectionForSectionIndexTitle(UITableView&, const std::string& title, int index) override;
    CGFloat heightForRowAtIndexPath(UITableView&, const NSIndexPath&) override { return heights_.cell; }
    CGFloat heightForHeaderInSection(UITableView&, int section) override;
    std::shared_ptr<UIView> viewForHeaderInSection(UITableView& table, int section) override;
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;

  private:
    const SectionAttribute& section(int number) const { return (*sections_)[static_cast<size_t>(number)]; }
    bool isFooter(const NSIndexPath& path) const;
    void measure();

    IndexbarSections sections_;
    IndexbarSettings settings_;
    WeakRef<IndexbarOwner> owner_;
    std::shared_ptr<UITableView> table_;
    std::shared_ptr<UILabel> tip_;
    RunLoop::CallId hidesTip_ = 0;
    IndexbarTableViewCell::Heights heights_;
};
