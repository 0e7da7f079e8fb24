#include "Classes/manage/downloads/DownloadViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "Classes/manage/apps/ApplicationSecondCell.h"
#include "Classes/manage/downloads/DownloadCells.h"
#include "conn/ReceivedFile.h"
#include "event/Alerts.h"
#include "os/global/ResMng.h"
#include "platform/controls/UISegmentedControl.h"
#include "view/screens/ScreenUtils.h"

DownloadViewController::DownloadViewController() {
    bridge().downloadManagementBridgetDelegate = this;
}

void DownloadViewController::viewDidLoad() {
    tabs_ = addTabs({NSLocalizedString("download.downloading"), NSLocalizedString("download.alreadydown")},
                    [this](int tab) { request(tab == 0); });
    list_ = makeBody<RowListView>(this, this);
    observe(ReceivedFile::ByScript, [this](const NSNotification&) {
        if (!isDownloading_ && isShow()) refreshData();
    });
}

void DownloadViewController::viewWillAppear(bool) {
    dressTitleBar();
    downloadComplete();
}

void DownloadViewController::dressTitleBar() {
    const std::string title = look_.text("title-title");
    setTitle(title.empty() ? NSLocalizedString("download.downloadmanager") : title);
    getNavigationBar()->setBackground(look_.color("title-background-color", 0),
                                      look_.picture("title-overlay"));
    getNavigationBar()->titleLabel()->setTextColor(look_.color("title-color", Palette::OnAccent));
    if (const auto icon = look_.picture("title-icon"))
        setLeftBarItemWithImage(icon, look_.picture("title-clickicon"));
    else
        setLeftBarItem(NSLocalizedString("screens.back"), Icon::Back);
}

bool DownloadViewController::shouldAutorotate() {
    return Look::isTablet();
}

unsigned DownloadViewController::supportedInterfaceOrientations() {
    return Look::isTablet() ? UIInterfaceOrientationMaskAll : UIInterfaceOrientationMaskPortrait;
}

// ---- Coming and going

bool DownloadViewController::isShow() {
    if (!isViewLoaded() || !view()->window()) return false;
    for (const UIView* around = view().get(); around; around = around->superview())
        if (around->isHidden()) return false;
    return true;
}

void DownloadViewController::leftBarButtonItemDown() {
    bridge().hideDownloadView();
}

void DownloadViewController::hideDownloadView() {
    if (presentingViewController()) return Utils::dismissViewControllerAnimated(shared_from_this(), true);
    close();
}

// ---- The two lists

void DownloadViewController::request(bool downloading) {
    downloading ? bridge().processDownloadingInfoRequest() : bridge().processDownloadedInfoRequest();
}

void DownloadViewController::refreshData() {
    request(isDownloading_);
}

/// After the last one the list would be empty: the file is in the other.
void DownloadViewController::downloadComplete() {
    refreshData();
    if (entries_.empty()) request(false);
}

void DownloadViewController::processDownloadingInfoResponse(const DownloadEntries& unfinished) {
    DownloadEntries running = unfinished;
    std::erase_if(running, [](const DownloadEntry& entry) { return entry.isPaused; });
    showEntries(true, std::move(running));
}

void DownloadViewController::processDownloadedInfoResponse(const DownloadEntries& files) {
    if (isDownloading_ || files.empty() || files != entries_) showEntries(false, files);
}

void DownloadViewController::showEntries(bool downloading, DownloadEntries entries) {
    view();
    const bool isOtherList = std::exchange(isDownloading_, downloading) != downloading;
    entries_ = std::move(entries);
    tabs_->setSelectedSegmentIndex(downloading ? 0 : 1);
    openRow_.close();
    list_->table().reloadData();
    if (isOtherList) list_->table().setContentOffset({});
    if (!entries_.empty()) return list_->state().hide();
    list_->state().showEmpty(
        downloading ? Icon::Download : Icon::Folder, NSLocalizedString("commoon.nodownloaddata"),
        NSLocalizedString(downloading ? "manage.downloading.hint" : "manage.downloaded.hint"));
}

void DownloadViewController::processDownloadSetTransactionInfo(const DownloadEntry& progress) {
    if (!isDownloading_ || progress.isPausedByUser) return;
    const auto known = std::ranges::find(entries_, progress.uuid, &DownloadEntry::uuid);
    if (known == entries_.end()) return refreshData();
    *known = progress;
    const auto cell = list_->table().cellForRowAtIndexPath({0, static_cast<int>(known - entries_.begin())});
    if (cell) static_cast<DownloadingCellForIphone&>(*cell).processCellData(progress);
}

// ---- The table

int DownloadViewController::numberOfRowsInSection(UITableView&, int) {
    return openRow_.rowCount(entries_.size());
}

CGFloat DownloadViewController::heightForRowAtIndexPath(UITableView&, const NSIndexPath& path) {
    return openRow_.isActions(path) ? OpenRow::Height : DownloadedTableViewCell::Height;
}

std::shared_ptr<UITableViewCell> DownloadViewController::cellForRowAtIndexPath(UITableView& table,
                                                                               const NSIndexPath& path) {
    const DownloadEntry& entry = entries_[openRow_.entryAt(path)];
    if (openRow_.isActions(path)) return actionRow();
    if (!isDownloading_) {
        const auto cell = ListCell::of<DownloadedTableViewCell>(table);
        cell->show(entry, look_);
        return cell;
    }
    const auto cell = ListCell::of<DownloadingCellForIphone>(table);
    cell->show(entry, look_);
    cell->cancelButton().onTap(this, [this, entry] {
        bridge().processDownloadPause(entry);
        refreshData();
    });
    return cell;
}

std::shared_ptr<UITableViewCell> DownloadViewController::actionRow() {
    const auto cell = std::make_shared<ApplicationSecondCell>(this);
    cell->setLine(look_.color("border-color", Palette::Separator), 0);
    cell->addAction(NSLocalizedString("common.openfile"), Icon::Open, ApplicationSecondCell::OpenLink);
    cell->addAction(NSLocalizedString("common.delete"), Icon::Trash, ApplicationSecondCell::DeleteLink);
    return cell;
}

bool DownloadViewController::labelDownWithHref(const std::string& href, TouchLabel& from) {
    const auto entry = openRow_.openEntry();
    if (!entry) return true;
    const DownloadEntry file = entries_[*entry];
    if (href == ApplicationSecondCell::OpenLink) {
        const CGRect place = from.convertRectToView(from.bounds(), view().get());
        bridge().processDownloadOpenFile(file.taskId, place, shared_from_this());
    } else {
        askToDelete(file);
    }
    return true;
}

/// The row of actions opens under the finger, and the next file moves up there: who taps twice means neither.
void DownloadViewController::askToDelete(const DownloadEntry& file) {
    Utils::ask(ResMng::textAbout("manage.askdelete", newString(file.fileName)),
               [self = WeakRef<DownloadViewController>(this), file] {
                   if (!self) return;
                   self->bridge().processDeleteDownloadFile(false, file);
                   self->refreshData();
               });
}

void DownloadViewController::didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    if (isDownloading_) return table.deselectRowAtIndexPath(path, false);
    openRow_.tapped(table, path);
}
