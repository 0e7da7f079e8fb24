// The entry screen beside the tablet's menu: the date and the installed apps as large cards. The list follows
// what is installed and removed. While a panel is out a mask dims it, and a tap there closes the panel.
#pragma once

#include "Classes/common/RowListView.h"
#include "Classes/manage/apps/AppList.h"
#include "Classes/pad/PadManagerVC.h"

class PadEnterClientVC : public PadBaseVC,
                         public PadManagedScreen,
                         public UITableViewDataSource,
                         public UITableViewDelegate {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void isHideZheZhaoView(bool hidden) override;

    void loadLocalService();
    void setDateNow();

  private:
    void addHeading();
    int numberOfRowsInSection(UITableView&, int) override;
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override;

    AppRecords localServiceInfo_;
    std::shared_ptr<RowListView> list_;
    std::shared_ptr<UILabel> dateLabel_;
    std::shared_ptr<UIView> zheZhaoView_;  // the mask
};
