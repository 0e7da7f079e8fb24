// The control panel's tab of apps: it shows their list or the details of one, and flips between the two.
#pragma once

#include "Classes/desktop/BaseViewControllerForPad.h"
#include "os/global/AppDataInfo.h"

class ApplicationDetailViewController;
class ApplicationListViewController;

class ApplicationListSwitchViewController : public BaseViewControllerForPad {
  public:
    ApplicationListSwitchViewController();

    ApplicationListViewController& list() const { return *list_; }
    /// With the apps that aren't installed, or with those that are.
    void switchToApplicationListView(bool isOnline);

    void viewDidLoad() override;
    /// Asks the server anew: the desktop and other apps install and remove too.
    void viewWillAppear(bool animated) override;

  private:
    void showDetail(const JRef<AppDataInfo*>& app);
    void updateDetail();

    std::shared_ptr<UIView> holder_;
    std::shared_ptr<ApplicationListViewController> list_;
    std::shared_ptr<ApplicationDetailViewController> detail_;  // while it shows
};
