// The list of background jobs: the user watches them, cancels one that runs and deletes the others. Opening
// it sends again what has not arrived yet.
#pragma once

#include "Classes/common/ClientViewController.h"
#include "Classes/manage/jobs/BackgroundTaskTableViewCell.h"
#include "conn/background/BackgroundTask.h"

class BackgroundTaskManagerViewController : public ClientViewController,
                                            public UITableViewDataSource,
                                            public UITableViewDelegate,
                                            public BackgroundTaskProtocol,
                                            public BackgroundJobWatcher {
  public:
    /// The one that is open, or a new one.
    static std::shared_ptr<BackgroundTaskManagerViewController> getInstance();

    bool shouldAutorotate() override { return true; }
    unsigned supportedInterfaceOrientations() override;
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override;

    void cancelBackgroundTask(int requestId) override { deleteBackgroundTask(requestId); }
    void deleteBackgroundTask(int requestId) override;

  private:
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void viewDidDisappear(bool animated) override;

    void uploadTableViewCell(const BgServiceStatus& status, bool isStart) override;
    void updateUploadProgress(long sent, long total, int requestId) override;

    int numberOfRowsInSection(UITableView&, int) override { return int(tasks_.size()); }
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;

    void reload();
    void jobsChanged();
    void refreshSmileView();
    /// -1 when the job isn't listed.
    int rowOf(int requestId) const;
    /// The cell stays, so that a finger on its button isn't disturbed.
    void refreshRow(int row);

    std::shared_ptr<RowListView> list_;
    std::vector<JRef<BgServiceStatus*>> tasks_;   // while the screen is shown
    std::vector<JRef<BgServiceStatus*>> before_;  // as they were before a script last changed them
    double changed_ = -1e9;
};
