// The navigation controller of the client's screens: it remembers how the device is held, and its top screen
// decides about turning.
#pragma once

#include "platform/screens/UINavigationController.h"

class KestNavigationControllerViewController : public UINavigationController {
  public:
    explicit KestNavigationControllerViewController(const std::shared_ptr<UIViewController>& root);
    ~KestNavigationControllerViewController() override;

    /// Takes a screen out of the stack, wherever it is, without animation. False when it isn't there.
    bool removeViewController(const UIViewController* screen);
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override;

  private:
    void orientationChanged();
    int observer_ = 0;
};
