#include "view/screens/KestNavigationControllerViewController.h"

KestNavigationControllerViewController::KestNavigationControllerViewController(
    const std::shared_ptr<UIViewController>& root)
    : UINavigationController(root) {
    setNavigationBarHidden(true);
    setBarStyle(UIBarStyle::Black);
}

bool KestNavigationControllerViewController::removeViewController(const UIViewController* screen) {
    auto stack = viewControllers();
    const auto place =
        std::find_if(stack.begin(), stack.end(), [screen](const auto& one) { return one.get() == screen; });
    if (place == stack.end()) return false;
    if (place + 1 == stack.end()) return popViewControllerAnimated(false) != nullptr;
    stack.erase(place);
    setViewControllers(stack, false);
    return true;
}
