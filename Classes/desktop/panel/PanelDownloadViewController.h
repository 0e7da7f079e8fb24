// The downloads in the control panel. Here paused ones stay in the list and can be taken up again, a tap
// opens a file, and both kinds are deleted by a swipe or while the list is edited.
#pragma once

#include "Classes/manage/downloads/DownloadViewController.h"

class PanelDownloadViewController : public DownloadViewController {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void rightBarButtonItemDown() override { setEditing(!list_->table().isEditing()); }
    void processDownloadingInfoResponse(const DownloadEntries& unfinished) override {
        showEntries(true, unfinished);
    }

  private:
    void setEditing(bool editing);
    void downloadOrStop(const std::string& uuid);

    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;
    bool canEditRowAtIndexPath(UITableView&, const NSIndexPath&) override { return true; }
    void commitDeletionOfRowAtIndexPath(UITableView&, const NSIndexPath& path) override;
};
