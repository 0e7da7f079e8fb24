#include "html/view/notices/kestToastView.h"

#include "platform/device/UIApplication.h"
#include "platform/dialogs/Toast.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/UIWindow.h"

kestToastView* kestToastView::getInstance() {
    static kestToastView toast;
    return &toast;
}

void kestToastView::showToastViewWithContent(const std::string& text) {
    const auto window = UIApplication::sharedApplication().keyWindow();
    const auto root = window ? window->rootViewController() : nullptr;
    if (!root) return;
    const auto navigation = std::dynamic_pointer_cast<UINavigationController>(root);
    const auto top = navigation ? navigation->visibleViewController() : nullptr;
    showToastViewWithContent(text, top ? top : root->topmostPresentedViewController());
}

void kestToastView::showToastViewWithContent(const std::string& text,
                                             const std::shared_ptr<UIViewController>& screen) {
    if (screen) Toast::showInView(text, screen->view());
}
