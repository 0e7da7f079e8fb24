// The apps that are open, as a column of their pictures. A tap brings one to the front, its mark closes it.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/common/RowListView.h"
#include "Classes/desktop/BaseViewControllerForPad.h"

class ApplicationSwitchViewController : public BaseViewControllerForPad,
                                        public UITableViewDataSource,
                                        public UITableViewDelegate {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool) override { loadApps(); }

    void loadApps();
    void openApp(const std::string& appId);
    void closeApp(const std::string& appId);

  private:
    void reFreshAppContainer();
    int numberOfRowsInSection(UITableView&, int) override { return static_cast<int>(apps_.size()); }
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView&, const NSIndexPath& path) override;

    std::vector<OpenedApp> apps_;
    std::shared_ptr<RowListView> list_;
};
