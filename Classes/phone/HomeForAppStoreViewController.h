// The home of a client in demo mode, as the public app store hands it out: enter the demo, or name a server.
#pragma once

#include "Classes/common/ClientViewController.h"

class HomeForAppStoreViewController : public ClientViewController {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
};
