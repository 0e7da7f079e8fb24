// The tablet's home screen: the client's name, and the ways to the user's own apps and to the demo centre.
// With a start app in the settings it only shows the start-up picture while that app opens.
#pragma once

#include "Classes/pad/PadBaseVC.h"

class PadHomeVC : public PadBaseVC {
  public:
    void enterHome() { enter(false); }
    void enterDemo() { enter(true); }

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void viewDidDisappear(bool animated) override;
    /// A client in demo mode stands upright.
    unsigned supportedInterfaceOrientations() override;
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override;

  private:
    void loadView() override;
    void enter(bool isDemoCenter);

    std::shared_ptr<UIView> cover_;  // over all, until the start app shows
};
