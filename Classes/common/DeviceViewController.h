// Base of the screens that a page presents for a service of the device. They stand upright on a phone and lie
// on their side on a tablet, and turn within that.
#pragma once

#include "Classes/common/ClientViewController.h"
#include "Classes/common/Look.h"

class DeviceViewController : public ClientViewController {
  public:
    bool shouldAutorotate() override { return true; }
    unsigned supportedInterfaceOrientations() override {
        return Look::isTablet() ? UIInterfaceOrientationMaskLandscape
                                : UIInterfaceOrientationMaskBothPortraits;
    }
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override {
        for (const auto wanted :
             {UIApplication::sharedApplication().statusBarOrientation(), UIInterfaceOrientationPortrait})
            if (shouldAutorotateToInterfaceOrientation(wanted)) return wanted;
        return UIInterfaceOrientationLandscapeLeft;
    }
};
