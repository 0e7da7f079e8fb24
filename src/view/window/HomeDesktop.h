// What the window module asks of the home page's list of apps.
#pragma once

#include "os/base/String.h"

class HomeDesktop {
  public:
    /// Opens an app that isn't installed under that id; the user is told when that fails.
    virtual bool openApp(const JRef<String*>& appId, bool flag) = 0;
    /// The apps or their order have changed.
    virtual void reloadAppData() = 0;

  protected:
    ~HomeDesktop() = default;
};
