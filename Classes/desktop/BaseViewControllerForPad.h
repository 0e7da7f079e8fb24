// Base of the screens of the tablet's desktop shell. They turn as the device does, and lay themselves out at
// whatever size their host gives them.
#pragma once

#include "Classes/common/ClientViewController.h"

class BaseViewControllerForPad : public ClientViewController {
  public:
    bool shouldAutorotate() override { return true; }
    unsigned supportedInterfaceOrientations() override { return UIInterfaceOrientationMaskAll; }

  protected:
    /// Shows another screen in one of this screen's views, in place of all that was there.
    static void embed(UIViewController& screen, UIView& holder);
};
