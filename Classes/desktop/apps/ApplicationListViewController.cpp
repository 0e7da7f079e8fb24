#include "Classes/desktop/apps/ApplicationListViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/desktop/apps/ApplicationListItemTableViewCell.h"
#include "platform/controls/UISegmentedControl.h"

namespace {

constexpr CGFloat HeaderHeight = 36;
constexpr AppListStatus InstalledSections[] = {AppNeedsUpdate, AppCurrent, AppOnlyLocal, AppNewerThanServer};

}  // namespace

void ApplicationListViewController::viewDidLoad() {
    setTitle(NSLocalizedString("common.appmanager"));
    setLeftBarItem("");
    segmentedControl_ = addTabs({NSLocalizedString("common.setuped"), NSLocalizedString("common.notsetup")},
                                [this](int tab) { showPage(tab == 1); });
    list_ = makeBody<RowListView>(this, this);
    list_->table().setRowHeight(ApplicationListItemTableViewCell::Height);
    bridge().applicationManagementBridgeDelegate = this;
    for (const char* notice : {AppNotice::Installed, AppNotice::Uninstalled})
        observe(notice, [this](const NSNotification&) { bridge().processLocalAppListRequest(); });
}

// ---- The lists

void ApplicationListViewController::requestApplist() {
    view();
    if (std::exchange(isAsking_, true)) return;
    failure_.clear();
    setEditing(false);
    bridge().processAppListRequest();
}

void ApplicationListViewController::processAppListDictionary(const AppRecords& apps) {
    isAsking_ = false;
    apps_ = apps;
    processTableValue();
    onChanged();
}

AppRecords ApplicationListViewController::appsThatAre(AppListStatus status) const {
    AppRecords apps = apps_;
    std::erase_if(apps, [status](const auto& app) { return app->status != status; });
    return apps;
}

JRef<AppDataInfo*> ApplicationListViewController::find(const JRef<String*>& appId) const {
    const auto found =
        std::ranges::find_if(apps_, [&](const auto& app) { return app->appId->equals(appId); });
    return found == apps_.end() ? nullptr : *found;
}

void ApplicationListViewController::showPage(bool isOnline) {
    view();
    isOnline_ = isOnline;
    segmentedControl_->setSelectedSegmentIndex(isOnline ? 1 : 0);
    processTableValue();
    list_->table().setContentOffset({});
}

void ApplicationListViewController::setEditing(bool editing) {
    isEdit_ = editing;
    setRightBarItem(NSLocalizedString(editing ? "common.btndone" : "pdf.edit"));
    processTableValue();
}

void ApplicationListViewController::processTableValue() {
    sections_.clear();
    if (isOnline_ && failure_.empty())
        sections_.push_back({"", appsThatAre(AppNotInstalled)});
    else if (!isOnline_)
        for (const AppListStatus status : InstalledSections)
            sections_.push_back({NSLocalizedString(AppState::of(status).sectionKey), appsThatAre(status)});
    std::erase_if(sections_, [](const Section& section) { return section.apps.empty(); });
    list_->table().reloadData();
    showState();
}

void ApplicationListViewController::showState() {
    StateView& state = list_->state();
    if (!sections_.empty()) return state.hide();
    if (isAsking_) return state.showLoading();
    if (isOnline_ && !failure_.empty())
        return state.showFailure(failure_, this, [this] { requestApplist(); });
    if (isOnline_) return state.showEmpty(Icon::Check, NSLocalizedString("common.nouninstalledapp"));
    state.showEmpty(Icon::Apps, NSLocalizedString("common.noinstalledapp"));
    state.addAction(NSLocalizedString("manage.getapps"), this, [this] { showPage(true); });
}

void ApplicationListViewController::processInstallApp(const JRef<AppDataInfo*>& app) {
    bridge().processApplicationInstall(app->appId->str());
}

void ApplicationListViewController::processUninstallApp(const JRef<AppDataInfo*>& app) {
    bridge().processApplicationUninstall(app->appId->str());
}

// ---- The table

const JRef<AppDataInfo*>& ApplicationListViewController::appAt(const NSIndexPath& path) const {
    return sections_[static_cast<size_t>(path.section)].apps[static_cast<size_t>(path.row)];
}

int ApplicationListViewController::numberOfRowsInSection(UITableView&, int section) {
    return static_cast<int>(sections_[static_cast<size_t>(section)].apps.size());
}

CGFloat ApplicationListViewController::heightForHeaderInSection(UITableView&, int) {
    return isOnline_ ? 0 : HeaderHeight;
}

std::shared_ptr<UIView> ApplicationListViewController::viewForHeaderInSection(UITableView&, int section) {
    const auto header = std::make_shared<Column>(0, UIEdgeInsets{11, Palette::Margin, 0, Palette::Margin});
    header->setBackgroundColor(Look::color(Palette::Background));
    header->add(Look::label(Look::Text::Heading, sections_[static_cast<size_t>(section)].title));
    return header;
}

std::shared_ptr<UITableViewCell> ApplicationListViewController::cellForRowAtIndexPath(
    UITableView& table, const NSIndexPath& path) {
    const auto cell = ListCell::of<ApplicationListItemTableViewCell>(table);
    cell->processCellData(appAt(path), isEdit_, this);
    return cell;
}

void ApplicationListViewController::didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    table.deselectRowAtIndexPath(path, true);
    onChosen(JRef<AppDataInfo*>(appAt(path)));
}
