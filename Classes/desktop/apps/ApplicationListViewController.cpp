#include "Classes/desktop/apps/ApplicationListViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/desktop/apps/AppEntries.h"
#include "Classes/desktop/apps/ApplicationListItemTableViewCell.h"
#include "platform/controls/UISegmentedControl.h"

namespace {

constexpr CGFloat HeaderHeight = 36;
constexpr std::pair<AppListStatus, const char*> InstalledSections[] = {
    {AppNeedsUpdate, "common.canupdate"},
    {AppCurrent, "common.setuped"},
    {AppOnlyLocal, "common.offline"},
    {AppNewerThanServer, "common.canSync"}};

}  // namespace

void ApplicationListViewController::viewDidLoad() {
    setTitle(NSLocalizedString("common.appmanager"));
    setLeftBarItem("");
    segmentedControl_ = addTabs({NSLocalizedString("common.setuped"), NSLocalizedString("common.notsetup")},
                                [this](int tab) { showPage(tab == 1); });
    list_ = makeBody<RowListView>(this, this);
    list_->table().setRowHeight(ApplicationListItemTableViewCell::Height);
    bridge().applicationManagementBridgeDelegate = this;
}

// ---- The lists

void ApplicationListViewController::requestApplist() {
    view();
    if (std::exchange(isAsking_, true)) return;
    apps_.clear();
    failure_.clear();
    setEditing(false);
    bridge().processAppListRequest();
}

void ApplicationListViewController::processAppListDictionary(const PropertyList& groups) {
    isAsking_ = false;
    apps_.clear();
    for (const auto& [key, entries] : groups.entries())
        for (const auto& app : AppEntries::records(entries)) apps_.push_back(app);
    processTableValue();
    onChanged();
}

AppRecords ApplicationListViewController::appsThatAre(AppListStatus status) const {
    AppRecords apps = apps_;
    std::erase_if(apps, [status](const auto& app) { return app->status != status; });
    return apps;
}

JRef<AppDataInfo*> ApplicationListViewController::take(const std::string& appId) {
    const auto found = std::ranges::find(apps_, appId, [](const auto& app) { return app->appId->str(); });
    if (found == apps_.end()) return nullptr;
    const JRef<AppDataInfo*> app = *found;
    apps_.erase(found);
    return app;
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
    if (isOnline_)
        sections_.push_back({"", appsThatAre(AppNotInstalled)});
    else
        for (const auto& [status, titleKey] : InstalledSections)
            sections_.push_back({NSLocalizedString(titleKey), appsThatAre(status)});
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

// ---- Installing and removing

void ApplicationListViewController::processInstallApp(const JRef<AppDataInfo*>& app) {
    bridge().processApplicationInstall(PropertyList::dictionary({{"Application ID", app->appId->str()}}));
}

void ApplicationListViewController::processInstallAppCallBack(const PropertyList& result) {
    if (!result["isSuccess"].boolean()) return;
    const JRef<AppDataInfo*> app = AppEntries::record(result);
    AppEntries::setStatus(*app, AppCurrent);
    app->serverVersion = app->version;
    if (const JRef<AppDataInfo*> listed = take(app->appId->str())) app->sizeText = listed->sizeText;
    apps_.push_back(app);
    processTableValue();
    onInstalled(app);
    onChanged();
}

void ApplicationListViewController::processUninstallApp(const JRef<AppDataInfo*>& app) {
    AppEntries::uninstall(app->appId->str(), this, [this, app](bool isGone) {
        if (!isGone) return;
        take(app->appId->str());
        if (app->status != AppOnlyLocal) {
            AppEntries::setStatus(*app, AppNotInstalled);
            apps_.push_back(app);
        }
        processTableValue();
        onRemoved(app);
        onChanged();
    });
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
