// The app manager: the installed apps and those that the server offers besides, in two tabs. A tap on an app
// opens its actions, which go to the logic module as commands; the lists follow the notices of the outcome.
#pragma once

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/common/ClientViewController.h"
#include "Classes/common/OpenRow.h"
#include "Classes/common/RowListView.h"
#include "Classes/manage/apps/AppList.h"
#include "html/view/text/TouchLabel.h"

/// Posted by a screen that holds the app manager in a panel, when it opens that.
namespace AppManagerNotice {
inline constexpr const char* WillAppear = "applistVIEWWILLAPPEAR";
inline constexpr const char* Load = "loadlocalservice";
/// After those, where the user has asked for more apps.
inline constexpr const char* ShowOffered = "showofferedapps";
}  // namespace AppManagerNotice

class ApplicationViewControllerForIphone : public ClientViewController,
                                           public UITableViewDataSource,
                                           public UITableViewDelegate,
                                           public TouchLabelDelegate,
                                           public ApplicationManagementBridgeDelegate {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void rightBarButtonItemDown() override { close(); }

    /// Back to the first tab, with empty lists.
    void appViewWillAppear();
    /// Reads the installed apps and asks the server for its list.
    void loadLocalService();
    void switchInstallStatus(bool showsInstalled);
    /// The installed apps by their state: to be updated, newer than the server's, current, only here.
    void reSortApplications();

  protected:
    /// Whether the installed apps are marked by how they stand against the server's.
    virtual bool comparesInstalledApps() const { return true; }
    /// Where the list scrolls to when a row of actions opens.
    virtual UITableViewScrollPosition placeOfActions() const { return UITableViewScrollPosition::Middle; }

  private:
    void appListHasBeenCompareFinished();
    void processAppListFailure(const std::string& reason) override;
    /// Both lists as they are now.
    void readApps();
    void refresh();
    const AppRecords& shownApps() const { return isCurrentInstall_ ? localServiceInfo_ : netServiceInfo_; }
    std::shared_ptr<UITableViewCell> actionsFor(const AppDataInfo& app);
    using TouchLabelDelegate::labelDownWithHref;
    void labelDownWithHref(const std::string& href) override;

    int numberOfRowsInSection(UITableView&, int) override;
    CGFloat heightForRowAtIndexPath(UITableView&, const NSIndexPath& path) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;

    AppRecords localServiceInfo_, netServiceInfo_;  // installed, and not installed
    bool isCurrentInstall_ = true;
    bool isAsking_ = false;  // the server's list is on its way
    std::string failure_;    // why it didn't come
    OpenRow openRow_;
    std::shared_ptr<UISegmentedControl> tabs_;
    std::shared_ptr<RowListView> list_;
};

/// The same for the demo centre.
class DemoAppCenterViewController : public ApplicationViewControllerForIphone {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool) override {}

  private:
    bool comparesInstalledApps() const override { return false; }
    UITableViewScrollPosition placeOfActions() const override { return UITableViewScrollPosition::None; }
};
