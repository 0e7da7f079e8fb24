#include "Classes/desktop/panel/PanelDownloadViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "Classes/manage/downloads/DownloadCells.h"

namespace {

/// Tells whether the download runs; its button pauses it or takes it up again.
class DownloadingTableViewCell : public DownloadingCellForIphone {
  public:
    static constexpr const char* Identifier = "DownloadingTableViewCell";
    DownloadingTableViewCell() : DownloadingCellForIphone(Identifier) {
        cancelButton().setFrame({0, 0, 76, 32});
        percent_->setHidden(true);  // an upright tablet has no room for it beside the state
    }

    void processCellData(const DownloadEntry& progress) override {
        DownloadingCellForIphone::processCellData(progress);
        size_->setText(NSLocalizedString(progress.isPaused ? "common.pause" : "common.downloading") + " · " +
                       size_->text());
        cancelButton().setTitle(
            NSLocalizedString(progress.isPaused ? "pad.download.resume" : "pad.download.pause"));
    }
};

}  // namespace

void PanelDownloadViewController::viewDidLoad() {
    DownloadViewController::viewDidLoad();
    setTitle(NSLocalizedString("download.downloadmanager"));
    look_.countsBytes = false;
}

void PanelDownloadViewController::viewWillAppear(bool) {
    setEditing(false);
    bridge().processDownloadingInfoRequest();
}

void PanelDownloadViewController::setEditing(bool editing) {
    list_->table().setEditing(editing, true);
    setRightBarItem(NSLocalizedString(editing ? "download.taskdown" : "pdf.edit"));
}

void PanelDownloadViewController::downloadOrStop(const std::string& uuid) {
    const auto entry = std::ranges::find(entries_, uuid, &DownloadEntry::uuid);
    if (entry == entries_.end()) return;
    entry->isPaused = !entry->isPaused;     // the download manager follows when the request has started
    const DownloadEntry download = *entry;  // its end may refresh the list
    download.isPaused ? bridge().processDownloadPause(download) : bridge().processDownloadRestart(download);
    list_->table().reloadData();
}

std::shared_ptr<UITableViewCell> PanelDownloadViewController::cellForRowAtIndexPath(UITableView& table,
                                                                                    const NSIndexPath& path) {
    if (!isDownloading_) return DownloadViewController::cellForRowAtIndexPath(table, path);
    const DownloadEntry& entry = entries_[static_cast<size_t>(path.row)];
    const auto cell = ListCell::of<DownloadingTableViewCell>(table);
    cell->show(entry, look_);
    cell->cancelButton().onTap(this, [this, uuid = entry.uuid] { downloadOrStop(uuid); });
    return cell;
}

void PanelDownloadViewController::didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    table.deselectRowAtIndexPath(path, true);
    if (isDownloading_) return;
    const CGRect from = table.convertRectToView(table.rectForRowAtIndexPath(path), view().get());
    bridge().processDownloadOpenFile(entries_[static_cast<size_t>(path.row)].taskId, from,
                                     shared_from_this());
}

void PanelDownloadViewController::commitDeletionOfRowAtIndexPath(UITableView&, const NSIndexPath& path) {
    const DownloadEntry& entry = entries_[static_cast<size_t>(path.row)];
    if (!isDownloading_) return askToDelete(entry);
    bridge().processDeleteDownloadFile(true, entry);
    refreshData();
}
