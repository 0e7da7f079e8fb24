// What the window module asks of the home page's list of apps.
#pragma once

#include "os/base/String.h"

class HomeDesktop {
  public:
    /// False when no app has that id, in any case.
    virtual bool openApp(const JRef<String*>& appId, bool flag) = 0;
    /// The apps or their order have changed.
    virtual void reloadAppData() = 0;

  protected:
    ~HomeDesktop() = default;
};
