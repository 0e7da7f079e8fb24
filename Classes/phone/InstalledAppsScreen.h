// Base of the screens that show the installed apps and open the one that is tapped. The list follows what is
// installed and removed.
#pragma once

#include "Classes/common/ClientViewController.h"
#include "Classes/common/RowListView.h"
#include "Classes/manage/apps/AppList.h"

class InstalledAppsScreen : public ClientViewController,
                            public UITableViewDataSource,
                            public UITableViewDelegate {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    /// Reads the apps again.
    virtual void loaLocalService();

  protected:
    /// Leads to where apps are installed.
    virtual void showAppManager() = 0;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;

    AppRecords appDatas_;
    std::shared_ptr<RowListView> list_;

  private:
    int numberOfRowsInSection(UITableView&, int) override { return static_cast<int>(appDatas_.size()); }
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;

    double openedAt_ = -1;  // by the run loop's clock
};
