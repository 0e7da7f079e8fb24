#include "Classes/phone/InstalledAppsScreen.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/manage/apps/ApplicationViewControllerForIphone.h"
#include "Classes/phone/AppInfoCell.h"
#include "platform/device/NSBundle.h"
#include "platform/loop/NSNotificationCenter.h"

namespace {
constexpr double DoubleTapTime = 0.5;  // seconds
}

void InstalledAppsScreen::viewDidLoad() {
    list_ = makeBody<RowListView>(this, this);
    list_->table().setRowHeight(AppInfoCell::Height);
    for (const char* notice : {AppNotice::Installed, AppNotice::Uninstalled})
        observe(notice, [this](const NSNotification&) { loaLocalService(); });
}

/// The scripts of an app install and remove others without a notice.
void InstalledAppsScreen::viewWillAppear(bool) {
    loaLocalService();
}

void InstalledAppsScreen::loaLocalService() {
    appDatas_ = AppList::installed();
    list_->table().reloadData();
    if (!appDatas_.empty()) return list_->state().hide();
    list_->state().showEmpty(Icon::Apps, NSLocalizedString("common.noinstalledapp"),
                             NSLocalizedString("common.noappandinstall"));
    list_->state().addAction(NSLocalizedString("manage.getapps"), this, [this] {
        showAppManager();
        NSNotificationCenter::defaultCenter().postNotificationName(AppManagerNotice::ShowOffered);
    });
}

std::shared_ptr<UITableViewCell> InstalledAppsScreen::cellForRowAtIndexPath(UITableView& table,
                                                                            const NSIndexPath& path) {
    const auto cell = ListCell::of<AppInfoCell>(table);
    cell->show(*appDatas_[static_cast<size_t>(path.row)]);
    return cell;
}

void InstalledAppsScreen::didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    table.deselectRowAtIndexPath(path, true);
    const double now = RunLoop::main().now();
    if (now - std::exchange(openedAt_, now) < DoubleTapTime) return;
    AppList::open(*appDatas_[static_cast<size_t>(path.row)]);
}
