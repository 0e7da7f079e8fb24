// One app in full, with the buttons that fit its state. It closes when any app has been installed or removed.
#pragma once

#include "Classes/common/ClientViewController.h"
#include "os/global/AppDataInfo.h"

class ApplicationDetailViewControllerForIphone : public ClientViewController {
  public:
    explicit ApplicationDetailViewControllerForIphone(const JRef<AppDataInfo*>& app) : appInfo_(app) {}
    void viewDidLoad() override;

  private:
    void loadApp();

    JRef<AppDataInfo*> appInfo_;
};
