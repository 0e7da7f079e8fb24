// An application delegate that shows only the tablet's desktop, for a program around the engine. The client's
// own start uses kestAppDelegate.
#pragma once

#include <memory>

#include "platform/device/UIApplication.h"

class UIViewController;
class UIWindow;

class vantroAppDelegate : public UIApplicationDelegate {
  public:
    bool didFinishLaunchingWithOptions(const UILaunchOptions& options) override;

    std::shared_ptr<UIWindow> window;
    std::shared_ptr<UIViewController> viewController;
};
