// The navigation controller of the client's screens: a screen can leave it from any place in the stack.
#pragma once

#include "platform/screens/UINavigationController.h"

class KestNavigationControllerViewController : public UINavigationController {
  public:
    /// Without a bar of its own, as pages bring theirs.
    explicit KestNavigationControllerViewController(const std::shared_ptr<UIViewController>& root);

    /// Takes a screen out of the stack without animation. False when it isn't there.
    bool removeViewController(const UIViewController* screen);
};
