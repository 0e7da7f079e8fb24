// One native app in full, with the buttons that fit its state.
#pragma once

#include "Classes/store/NativeBaseVC.h"
#include "conn/store/NApplicationInfo.h"

class Badge;

class DetailVC : public NativeBaseVC {
  public:
    explicit DetailVC(const JRef<NApplicationInfo*>& app) : appInfo_(app) {}
    void viewDidLoad() override;

  private:
    void appsChanged(Change) override { initStatus(); }
    void initStatus();

    JRef<NApplicationInfo*> appInfo_;  // shared with the list that it was opened from
    std::shared_ptr<Badge> state_;
    std::shared_ptr<Column> footer_;
};
