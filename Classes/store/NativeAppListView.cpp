#include "Classes/store/NativeAppListView.h"

#include "Classes/manage/apps/ApplicationSecondCell.h"
#include "Classes/store/DetailVC.h"
#include "Classes/store/StoreCells.h"

namespace {
constexpr char InstallLink[] = "install";
}

NativeAppListView::NativeAppListView(Push push) : RowListView({}, {}), push_(std::move(push)) {
    table().setDataSource(this);
    table().setDelegate(this);
}

void NativeAppListView::setAppDataInfoList(NativeApps apps) {
    appInfoList_ = std::move(apps);
    closeActions();
    table().reloadData();
    if (appInfoList_.empty())
        state().showEmpty(Icon::Apps, NSLocalizedString("common.native.noapp"));
    else
        state().hide();
}

void NativeAppListView::updateStates() {
    for (const auto& app : appInfoList_) NativeLocalAppManager::updateState(*app);
    table().reloadData();
}

CGFloat NativeAppListView::heightForRowAtIndexPath(UITableView&, const NSIndexPath& path) {
    return openRow_.isActions(path) ? OpenRow::Height : StoreCell::Height;
}

std::shared_ptr<UITableViewCell> NativeAppListView::cellForRowAtIndexPath(UITableView& table,
                                                                          const NSIndexPath& path) {
    const JRef<NApplicationInfo*>& app = appInfoList_[openRow_.entryAt(path)];
    if (openRow_.isActions(path)) return dealAppstate(*app);
    const auto cell = ListCell::of<NativeAppListCell>(table);
    cell->show(*app);
    return cell;
}

std::shared_ptr<UITableViewCell> NativeAppListView::dealAppstate(const NApplicationInfo& app) {
    const auto cell = std::make_shared<ApplicationSecondCell>(this);
    const bool isHere = app.appState != NativeNotDownloaded;
    cell->addAction(NSLocalizedString(isHere ? "common.setup" : "common.down"),
                    isHere ? Icon::Add : Icon::Download, app.appState < NativeInstalled ? InstallLink : "");
    cell->addAction(NSLocalizedString("common.unload"), Icon::Trash,
                    isHere ? ApplicationSecondCell::DeleteLink : "");
    cell->addAction(NSLocalizedString("common.detail"), Icon::Info, ApplicationSecondCell::OpenLink);
    return cell;
}

void NativeAppListView::labelDownWithHref(const std::string& href) {
    const auto entry = openRow_.openEntry();
    if (!entry) return;
    const JRef<NApplicationInfo*> app = appInfoList_[*entry];
    if (href == InstallLink)
        NativeLocalAppManager::installOrDownload(*app);
    else if (href == ApplicationSecondCell::DeleteLink)
        NativeLocalAppManager::uninstall(*app);
    else
        push_(std::make_shared<DetailVC>(app));
}
