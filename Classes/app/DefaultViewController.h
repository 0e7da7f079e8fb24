// The splash screen: the start-up picture and, while the client's own start app loads, a small turning wheel.
#pragma once

#include "platform/screens/UIViewController.h"

class DefaultViewController : public UIViewController {
  public:
    void viewDidLoad() override;
    void viewDidAppear(bool animated) override;
    unsigned supportedInterfaceOrientations() override;
};
