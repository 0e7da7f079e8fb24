// The demo centre: the apps that came from the demo server. While it is there the client talks to that
// server; the start screen turns back to the user's own.
#pragma once

#include "Classes/phone/InstalledAppsScreen.h"

class DemoCenterViewController : public InstalledAppsScreen {
  public:
    void viewDidLoad() override;
    void rightBarButtonItemDown() override { showAppManager(); }

  private:
    void showAppManager() override;
};
