// The apps in the control panel, in two tabs: the installed ones in sections by how they stand against the
// server's, and those that the server offers besides. It installs and removes them.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/common/RowListView.h"
#include "Classes/desktop/BaseViewControllerForPad.h"
#include "Classes/desktop/apps/AppActionDelegate.h"
#include "Classes/manage/apps/AppList.h"

class ApplicationListViewController : public BaseViewControllerForPad,
                                      public UITableViewDataSource,
                                      public UITableViewDelegate,
                                      public ApplicationManagementBridgeDelegate,
                                      public AppActionDelegate {
  public:
    std::function<void(const JRef<AppDataInfo*>&)> onChosen;
    /// A list has come, or an app has come or gone.
    std::function<void()> onChanged;

    void viewDidLoad() override;
    void rightBarButtonItemDown() override { setEditing(!isEdit_); }

    /// Asks the server, unless it has been asked and not answered yet.
    void requestApplist();
    void showPage(bool isOnline);
    /// The present record of an app, or none.
    JRef<AppDataInfo*> find(const JRef<String*>& appId) const;

    void processInstallApp(const JRef<AppDataInfo*>& app) override;
    void processUninstallApp(const JRef<AppDataInfo*>& app) override;

  private:
    struct Section {
        std::string title;
        AppRecords apps;
    };
    void processAppListDictionary(const AppRecords& apps) override;
    void processAppListFailure(const std::string& reason) override { failure_ = reason; }
    AppRecords appsThatAre(AppListStatus status) const;
    void setEditing(bool editing);
    void processTableValue();
    void showState();
    const JRef<AppDataInfo*>& appAt(const NSIndexPath& path) const;

    int numberOfSectionsInTableView(UITableView&) override { return static_cast<int>(sections_.size()); }
    int numberOfRowsInSection(UITableView&, int section) override;
    CGFloat heightForHeaderInSection(UITableView&, int) override;
    std::shared_ptr<UIView> viewForHeaderInSection(UITableView&, int section) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;

    AppRecords apps_;                // of both tabs
    std::vector<Section> sections_;  // of the one that shows
    bool isOnline_ = false;          // that is the tab of the apps that aren't installed
    bool isEdit_ = false;
    bool isAsking_ = false;  // the server's list is on its way
    std::string failure_;    // why it didn't come
    std::shared_ptr<UISegmentedControl> segmentedControl_;
    std::shared_ptr<RowListView> list_;
};
