#include "Classes/manage/apps/ApplicationViewControllerForIphone.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/manage/apps/ApplicationCell.h"
#include "Classes/manage/apps/ApplicationDetailViewControllerForIphone.h"
#include "Classes/manage/apps/ApplicationSecondCell.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/global/ResMng.h"
#include "os/utils/Apps.h"
#include "platform/controls/UISegmentedControl.h"

namespace {

const std::string DetailsLink = std::string(ApplicationSecondCell::OpenLink) + "-";  // the app's id follows

auto find(auto& apps, const JRef<String*>& appId) {
    return std::ranges::find_if(apps, [&](const auto& app) { return app->appId->equalsIgnoreCase(appId); });
}

/// Takes the app out of the list; null when it isn't there.
JRef<AppDataInfo*> take(AppRecords& apps, const JRef<String*>& appId) {
    const auto found = find(apps, appId);
    if (found == apps.end()) return nullptr;
    const JRef<AppDataInfo*> app = *found;
    apps.erase(found);
    return app;
}

}  // namespace

void ApplicationViewControllerForIphone::viewDidLoad() {
    setTitle(NSLocalizedString("common.appmanager"));
    tabs_ = addTabs({NSLocalizedString("common.setuped"), NSLocalizedString("common.notsetup")},
                    [this](int tab) { switchInstallStatus(tab == 0); });
    list_ = makeBody<RowListView>(this, this);
    bridge().applicationManagementBridgeDelegate = this;
    observe(AppManagerNotice::WillAppear, [this](const NSNotification&) { appViewWillAppear(); });
    observe(AppManagerNotice::Load, [this](const NSNotification&) { loadLocalService(); });
    observe(AppManagerNotice::ShowOffered, [this](const NSNotification&) { switchInstallStatus(false); });
    observe(AppNotice::ListCompared, [this](const NSNotification&) { appListHasBeenCompareFinished(); });
    observe(AppNotice::Installed, [this](const NSNotification& notice) { installFinished(notice); });
    observe(AppNotice::Uninstalled, [this](const NSNotification& notice) { appUninstallFinished(notice); });
}

void ApplicationViewControllerForIphone::viewWillAppear(bool) {
    if (!Look::isTablet()) return;
    appViewWillAppear();
    loadLocalService();
}

void DemoAppCenterViewController::viewDidLoad() {
    ApplicationViewControllerForIphone::viewDidLoad();
    loadLocalService();
}

// ---- The two lists

void ApplicationViewControllerForIphone::appViewWillAppear() {
    localServiceInfo_.clear();
    netServiceInfo_.clear();
    switchInstallStatus(true);
}

void ApplicationViewControllerForIphone::loadLocalService() {
    localServiceInfo_ = AppList::installed();
    isAsking_ = true;
    failure_.clear();
    refresh();
    bridge().processAppListRequest();
}

void ApplicationViewControllerForIphone::processAppListFailure(const std::string& reason) {
    isAsking_ = false;
    failure_ = reason;
    if (!isCurrentInstall_) refresh();
}

void ApplicationViewControllerForIphone::appListHasBeenCompareFinished() {
    isAsking_ = false;
    failure_.clear();
    netServiceInfo_.clear();
    const ArrayList& compared = *LogicManagerModule::instance()->srvManager().comparedApps;
    for (int i = 0; i < compared.length(); ++i) {
        const JRef<AppDataInfo*> app = compared.at<AppDataInfo*>(i);
        if (app->status == AppNotInstalled)
            netServiceInfo_.push_back(app);
        else if (const auto known = find(localServiceInfo_, app->appId);
                 known != localServiceInfo_.end() && comparesInstalledApps())
            *known = app;
    }
    refresh();
}

/// The record is read anew: only the installed app has a logo, and it may be newer than the list told.
void ApplicationViewControllerForIphone::installFinished(const NSNotification& notice) {
    if (!notice.userInfo) return loadLocalService();
    const JRef<String*> appId = newString(notice.userInfo["appid"].text())->toLowerCase();
    const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(appId);
    const auto known = find(localServiceInfo_, appId);
    const JRef<AppDataInfo*> listed =
        known != localServiceInfo_.end() ? *known : take(netServiceInfo_, appId);
    if (app && listed) {
        app->status = AppCurrent;
        app->statusText = ResMng::getResVal("common.setuped");
        app->serverVersion = app->version;
        app->sizeText = listed->sizeText;
        if (known != localServiceInfo_.end())
            *known = app;
        else
            localServiceInfo_.push_back(app);
    }
    refresh();
}

void ApplicationViewControllerForIphone::appUninstallFinished(const NSNotification& notice) {
    const JRef<AppDataInfo*> app = take(localServiceInfo_, newString(notice.userInfo["appid"].text()));
    if (app && app->status != AppOnlyLocal) {
        app->status = AppNotInstalled;
        app->statusText = ResMng::getResVal("common.notsetup");
        app->installed = false;
        app->version = newString("");
        netServiceInfo_.push_back(app);
    }
    refresh();
}

void ApplicationViewControllerForIphone::switchInstallStatus(bool showsInstalled) {
    isCurrentInstall_ = showsInstalled;
    tabs_->setSelectedSegmentIndex(showsInstalled ? 0 : 1);
    refresh();
    list_->table().setContentOffset({});
}

void ApplicationViewControllerForIphone::reSortApplications() {
    std::erase_if(localServiceInfo_, [](const auto& app) { return app->status == AppNotInstalled; });
    std::ranges::stable_sort(localServiceInfo_, {}, [](const auto& app) { return app->status; });
    refresh();
}

void ApplicationViewControllerForIphone::refresh() {
    openRow_.close();
    list_->table().reloadData();
    StateView& state = list_->state();
    if (!shownApps().empty()) {
        state.hide();
    } else if (isCurrentInstall_) {
        state.showEmpty(Icon::Apps, NSLocalizedString("common.noinstalledapp"));
        state.addAction(NSLocalizedString("manage.getapps"), this, [this] { switchInstallStatus(false); });
    } else if (isAsking_) {
        state.showLoading();
    } else if (!failure_.empty()) {
        state.showFailure(failure_, this, [this] { loadLocalService(); });
    } else {
        state.showEmpty(Icon::Check, NSLocalizedString("common.nouninstalledapp"));
    }
}

// ---- The table

int ApplicationViewControllerForIphone::numberOfRowsInSection(UITableView&, int) {
    return openRow_.rowCount(shownApps().size());
}

CGFloat ApplicationViewControllerForIphone::heightForRowAtIndexPath(UITableView&, const NSIndexPath& path) {
    return openRow_.isActions(path) ? OpenRow::Height : ApplicationCell::Height;
}

std::shared_ptr<UITableViewCell> ApplicationViewControllerForIphone::cellForRowAtIndexPath(
    UITableView& table, const NSIndexPath& path) {
    const JRef<AppDataInfo*>& app = shownApps()[openRow_.entryAt(path)];
    if (openRow_.isActions(path)) return actionsFor(*app);
    const auto cell = ListCell::of<ApplicationCell>(table);
    cell->show(*app);
    return cell;
}

std::shared_ptr<UITableViewCell> ApplicationViewControllerForIphone::actionsFor(const AppDataInfo& app) {
    const auto cell = std::make_shared<ApplicationSecondCell>(this);
    const bool isInstalled = app.status != AppNotInstalled;
    const AppList::Action main = AppList::mainAction(app), removal = AppList::removal(app);
    const Icon icon = main.command.empty() ? Icon::Check : isInstalled ? Icon::Sync : Icon::Download;
    cell->addAction(main.title, icon, main.command);
    if (isInstalled) cell->addAction(removal.title, Icon::Trash, removal.command);
    cell->addAction(NSLocalizedString("common.detail"), Icon::Info, DetailsLink + app.appId->str());
    return cell;
}

void ApplicationViewControllerForIphone::labelDownWithHref(const std::string& href) {
    if (!href.starts_with(DetailsLink)) return Bridge::sendCommand(href);
    const auto app = find(shownApps(), newString(href.substr(DetailsLink.size())));
    if (app != shownApps().end()) push(std::make_shared<ApplicationDetailViewControllerForIphone>(*app));
}

void ApplicationViewControllerForIphone::didSelectRowAtIndexPath(UITableView& table,
                                                                 const NSIndexPath& path) {
    openRow_.tapped(table, path);
}
