#include "Classes/manage/apps/ApplicationViewControllerForIphone.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/manage/apps/ApplicationCell.h"
#include "Classes/manage/apps/ApplicationDetailViewControllerForIphone.h"
#include "Classes/manage/apps/ApplicationSecondCell.h"
#include "platform/controls/UISegmentedControl.h"

namespace {

const std::string DetailsLink = std::string(ApplicationSecondCell::OpenLink) + "-";  // the app's id follows

auto find(auto& apps, const JRef<String*>& appId) {
    return std::ranges::find_if(apps, [&](const auto& app) { return app->appId->equalsIgnoreCase(appId); });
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
    for (const char* notice : {AppNotice::Installed, AppNotice::Uninstalled})
        observe(notice, [this](const NSNotification&) { readApps(); });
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
    isAsking_ = true;
    failure_.clear();
    readApps();
    bridge().processAppListRequest();
}

void ApplicationViewControllerForIphone::processAppListFailure(const std::string& reason) {
    isAsking_ = false;
    failure_ = reason;
    netServiceInfo_.clear();  // what was offered can't be had now
    if (!isCurrentInstall_) refresh();
}

void ApplicationViewControllerForIphone::appListHasBeenCompareFinished() {
    isAsking_ = false;
    failure_.clear();
    readApps();
}

void ApplicationViewControllerForIphone::readApps() {
    AppRecords before = std::exchange(localServiceInfo_, {});
    std::ranges::move(std::exchange(netServiceInfo_, {}), std::back_inserter(before));
    for (const auto& app : AppList::known())
        (app->status == AppNotInstalled ? netServiceInfo_ : localServiceInfo_).push_back(app);
    if (!comparesInstalledApps()) {
        // Only those that have come from the other tab, which stand last.
        const AppRecords compared = std::exchange(localServiceInfo_, AppList::installed());
        for (const auto& was : before) {
            const auto app = find(compared, was->appId);
            if (was->status == AppOnlyLocal || app == compared.end()) continue;
            std::erase_if(localServiceInfo_, [&](auto& other) { return other->appId->equals(was->appId); });
            localServiceInfo_.push_back(*app);
        }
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
    openRow_.tapped(table, path, placeOfActions());
}
