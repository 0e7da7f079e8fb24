// The tablet's side menu. Its entries tell the container which screen to show; the last one leads back home.
#pragma once

#include "Classes/pad/PadManagerVC.h"

class MenuColumn;

class PadMoreVC : public PadBaseVC, public PadManagedScreen {
  public:
    explicit PadMoreVC(bool isDemoCenter = false) : isDemoCenter_(isDemoCenter) {}

    void viewDidLoad() override;
    void markIndex(int index) override;
    void backToAppManager() override;

  private:
    bool isDemoCenter_;
    std::shared_ptr<MenuColumn> menu_;
};

/// The short menu of the demo centre.
class PadMore4DemoVC : public PadMoreVC {
  public:
    PadMore4DemoVC() : PadMoreVC(true) {}
};
