// Base of the screens of the tablet's menu shell, which only stand in landscape.
#pragma once

#include "platform/screens/UIViewController.h"

class PadBaseVC : public UIViewController {
  public:
    using UIViewController::UIViewController;
    /// Lays the device on its side, unless it lies so already.
    static void turnToLandscape();

    /// The app that was seen before may have stood upright.
    void viewWillAppear(bool animated) override;
    unsigned supportedInterfaceOrientations() override { return UIInterfaceOrientationMaskLandscape; }
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override;
};
