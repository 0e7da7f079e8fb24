// The push messages that the device has stored. A tap opens one; the title bar's action clears them all.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/common/ClientViewController.h"
#include "Classes/common/RowListView.h"

class PushViewControllerForIphone : public ClientViewController,
                                    public UITableViewDataSource,
                                    public UITableViewDelegate,
                                    public PushListScreen {
  public:
    /// The one list; it lives as long as somebody shows it.
    static std::shared_ptr<PushViewControllerForIphone> getInstance();

    void refreshData(const std::vector<PushInfo>& messages) override;
    void scrollToNewest() override;
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void rightBarButtonItemDown() override;
    /// Over an app it turns as the device does.
    bool shouldAutorotate() override { return true; }
    unsigned supportedInterfaceOrientations() override;

  protected:
    int numberOfRowsInSection(UITableView&, int) override { return static_cast<int>(messages_.size()); }
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;

    std::vector<PushInfo> messages_;
    std::shared_ptr<RowListView> list_;
};
