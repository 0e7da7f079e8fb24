// Base of the screens of the tablet's desktop shell. They turn as the device does, and lay themselves out at
// whatever size their host gives them.
#pragma once

#include "Classes/common/ClientViewController.h"
#include "Classes/desktop/BasePageManagement.h"

class ProgressIndicator;

class BaseViewControllerForPad : public ClientViewController {
  public:
    bool shouldAutorotate() override { return true; }
    unsigned supportedInterfaceOrientations() override { return UIInterfaceOrientationMaskAll; }

    BasePageManagement& basePageManagement() { return basePageManagement_; }
    /// A turning wheel over this screen, until the user closes it.
    void showConnectingDialog();

  protected:
    /// Shows another screen in one of this screen's views, in place of all that was there.
    static void embed(UIViewController& screen, UIView& holder);

  private:
    BasePageManagement basePageManagement_{*this};
    std::weak_ptr<ProgressIndicator> progressHUD_;  // the view holds it while it shows
};
