// The downloads that run and the files that have come, in two tabs. A running one can be stopped, and goes on
// from there when it is asked for again; a file can be opened or deleted.
#pragma once

#include "Classes/common/ClientViewController.h"
#include "Classes/common/OpenRow.h"
#include "Classes/common/RowListView.h"
#include "Classes/manage/downloads/DownloadLook.h"
#include "html/view/text/TouchLabel.h"

class DownloadViewController : public ClientViewController,
                               public UITableViewDataSource,
                               public UITableViewDelegate,
                               public TouchLabelDelegate,
                               public DownloadManagementBridgeDelegate,
                               public DownloadScreen {
  public:
    DownloadViewController();

    void setIsShowFromClient(bool fromClient) override { look_.isFromClient = fromClient; }
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void leftBarButtonItemDown() override;
    /// It may lie over an app that is held either way.
    bool shouldAutorotate() override;
    unsigned supportedInterfaceOrientations() override;

    bool isShow() override;
    void processDownloadingInfoResponse(const DownloadEntries& unfinished) override;
    void processDownloadedInfoResponse(const DownloadEntries& files) override;
    void processDownloadSetTransactionInfo(const DownloadEntry& progress) override;
    void refreshData() override;
    void downloadComplete() override;
    void hideDownloadView() override;

  protected:
    void showEntries(bool downloading, DownloadEntries entries);
    void askToDelete(const DownloadEntry& file);

    int numberOfRowsInSection(UITableView&, int) override;
    CGFloat heightForRowAtIndexPath(UITableView&, const NSIndexPath& path) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;
    void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override;

    DownloadLook look_;
    bool isDownloading_ = true;  // which of the two lists is shown
    DownloadEntries entries_;    // of that list
    std::shared_ptr<RowListView> list_;

  private:
    void dressTitleBar();
    void request(bool downloading);
    std::shared_ptr<UITableViewCell> actionRow();
    using TouchLabelDelegate::labelDownWithHref;
    bool labelDownWithHref(const std::string& href, TouchLabel& from) override;

    OpenRow openRow_;
    std::shared_ptr<UISegmentedControl> tabs_;
};
