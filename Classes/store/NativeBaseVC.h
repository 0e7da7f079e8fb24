// Base of the screens of the native app store. While one of them shows, the commands that install and remove
// an app mean a native one.
#pragma once

#include "Classes/common/DeviceViewController.h"

class NativeBaseVC : public DeviceViewController {
  public:
    ~NativeBaseVC() override { setShowing(false); }

    void viewDidLoad() override;
    void viewWillAppear(bool) override { setShowing(true); }
    void viewDidDisappear(bool) override { setShowing(false); }

  protected:
    enum class Change { Downloaded, Removed, UserIsBack, ListCompared };
    /// The states of apps may be others now.
    virtual void appsChanged(Change change) = 0;

  private:
    void setShowing(bool shows);

    bool isShowing_ = false;
};
