// Who carries out what the buttons of an app ask for, in the list and in the details.
#pragma once

#include "os/global/AppDataInfo.h"

class AppActionDelegate {
  public:
    /// Also updates and synchronises.
    virtual void processInstallApp(const JRef<AppDataInfo*>& app) = 0;
    virtual void processUninstallApp(const JRef<AppDataInfo*>& app) = 0;

  protected:
    ~AppActionDelegate() = default;
};
