// Base of the tablet's management screens, which only stand in landscape.
#pragma once

#include "platform/screens/UIViewController.h"

class PadBaseVC : public UIViewController {
  public:
    using UIViewController::UIViewController;
    unsigned supportedInterfaceOrientations() override { return UIInterfaceOrientationMaskLandscape; }
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override {
        return UIInterfaceOrientationLandscapeLeft;
    }
};
