// The voice memos of a record field: the user listens to them, deletes some, and marks the one that "OK"
// makes the field's value. Opened from the field itself it plays the chosen one at once.
#pragma once

#include "Classes/common/DeviceViewController.h"
#include "Classes/common/RowListView.h"
#include "html/view/record/Recording.h"
#include "view/screens/Screens.h"

class NSTimer;
class RecordView;
class UISlider;

class recordList : public DeviceViewController,
                   public RecordScreen,
                   public UITableViewDataSource,
                   public UITableViewDelegate {
  public:
    void prepare(View* recordView, const std::shared_ptr<UIViewController>& recorder) override;

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void viewWillDisappear(bool) override { stopPlay(); }
    void leftBarButtonItemDown() override;
    void rightBarButtonItemDown() override;

  private:
    std::shared_ptr<Recording> marked() const;
    void mark(const std::shared_ptr<Recording>& recording);
    void askToDelete(const std::shared_ptr<Recording>& recording);
    void deleteRecord(const std::shared_ptr<Recording>& recording);
    void playOrPause(const std::shared_ptr<Recording>& recording);
    void stopPlay();
    void updatePlayState();
    void reload();

    int numberOfRowsInSection(UITableView&, int) override { return int(recordArray_->size()); }
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;
    bool canEditRowAtIndexPath(UITableView&, const NSIndexPath&) override { return true; }
    void commitDeletionOfRowAtIndexPath(UITableView&, const NSIndexPath& path) override;

    WeakRef<RecordView> field_;
    std::weak_ptr<UIViewController> recorder_;  // the screen below, when it was opened from there
    std::shared_ptr<Recordings> recordArray_;
    std::shared_ptr<Recording> currentPlayingInfo_;  // plays or is paused
    std::shared_ptr<NSTimer> updateTimer_;

    std::shared_ptr<RowListView> list_;
    std::shared_ptr<UILabel> currentTimeLabel_, leaveTimeLabel_;
    std::shared_ptr<UISlider> processBar_;
};
