#include "platform/views/UIWindow.h"

#include "platform/device/UIApplication.h"
#include "platform/device/UIScreen.h"
#include "platform/screens/UIViewController.h"
#include "platform/views/Display.h"

/// Toasts, progress boxes and screens go into the key window. An alert would take them along when it closes,
/// and a window above the alerts is there to hide them.
static bool canBeKey(const UIWindow& window) {
    return window.windowLevel() < UIWindowLevelAlert;
}

UIWindow::UIWindow(const CGRect& frame) : UIView(frame) {
    const CGSize upright = DeviceRecord::current().screen, held = Display::main().size();
    fillsScreen_ = frame.origin == CGPoint() && (frame.size == upright || frame.size == held);
    window_ = this;
    if (fillsScreen_) setFrame({{}, held});
}

UIWindow::~UIWindow() {
    setRootViewController(nullptr);
}

void UIWindow::setWindowLevel(CGFloat level) {
    level_ = level;
    setNeedsDisplay();
}

void UIWindow::setRootViewController(const std::shared_ptr<UIViewController>& controller) {
    if (controller == rootViewController_) return;
    if (rootViewController_) coverPresented(*rootViewController_);
    if (const auto view = overScreens_.lock(); view && view->superview() == this) view->removeFromSuperview();
    const std::shared_ptr<UIViewController> old = std::exchange(rootViewController_, controller);
    if (old && old->isViewLoaded()) {
        if (shown_) old->disappear(false, false);
        old->view()->removeFromSuperview();
        if (shown_) old->disappear(false, true);
    }
    if (!controller) return;
    placeRoot();
    insertSubview(controller->view(), 0);
    if (shown_) {
        controller->appear(false, false);
        controller->appear(false, true);
        uncoverPresented(*controller);
    }
}

// ---- Presented screens

void UIWindow::turnFor(UIViewController& screen) {
    const unsigned mask = screen.supportedInterfaceOrientations();
    const auto bears = [mask](int orientation) { return orientation <= 4 && mask & 1u << orientation; };
    if (bears(Display::main().interfaceOrientation())) return;
    int wanted = screen.preferredInterfaceOrientationForPresentation();
    for (int other = 1; !bears(wanted) && other <= 4; ++other)
        if (bears(other)) wanted = other;
    if (bears(wanted)) Display::main().turnInterface(static_cast<UIInterfaceOrientation>(wanted));
}

void UIWindow::coverPresented(UIViewController& by) {
    for (auto screen = by.topmostPresentedViewController(); screen.get() != &by;
         screen = screen->presentingViewController()->shared_from_this()) {
        screen->disappear(false, false);
        screen->view()->removeFromSuperview();
        screen->disappear(false, true);
    }
}

void UIWindow::uncoverPresented(UIViewController& by) {
    UIWindow* const window = by.view()->window();
    const auto first = by.presentedViewController();
    if (!window || !first) return;
    by.disappear(false, false);
    by.disappear(false, true);
    const auto top = by.topmostPresentedViewController();
    turnFor(*top);
    for (auto screen = first; screen; screen = screen->presentedViewController())
        window->addSubview(screen->view());
    window->placeRoot();
    top->appear(false, false);
    top->appear(false, true);
}

CGRect UIWindow::areaForScreen(const UIViewController& screen) const {
    const CGRect all = bounds();
    const bool reachesUnder =
        screen.wantsFullScreenLayout() || UIScreen::mainScreen().coveredByStatusBar() > 0;
    if (!fillsScreen_ || reachesUnder) return all;
    const CGFloat bar = UIApplication::sharedApplication().statusBarFrame().size.height;
    return {0, bar, all.size.width, all.size.height - bar};
}

/// Also the screens presented over the root.
void UIWindow::placeRoot() {
    for (auto screen = rootViewController_; screen; screen = screen->presentedViewController())
        screen->view()->setFrame(areaForScreen(*screen));
}

void UIWindow::addOverScreens(const std::shared_ptr<UIView>& view) {
    overScreens_ = view;
    addSubview(view);
}

void UIWindow::didAddSubview(UIView&) {
    bringSubviewToFront(overScreens_.lock());
}

void UIWindow::makeKeyAndVisible() {
    const auto self = std::static_pointer_cast<UIWindow>(shared_from_this());
    UIApplication::sharedApplication().addWindow(self);
    if (canBeKey(*this)) UIApplication::sharedApplication().setKeyWindow(self);
    setHidden(false);
    setNeedsDisplay();
    setNeedsLayout();
    Display::main().setNeedsLayout();
    if (std::exchange(shown_, true) || !rootViewController_) return;
    const auto root = rootViewController_;
    root->appear(false, false);
    root->appear(false, true);
}

bool UIWindow::isKeyWindow() const {
    return UIApplication::sharedApplication().keyWindow().get() == this;
}

void UIWindow::close() {
    if (!std::exchange(shown_, false)) return;
    const auto self = shared_from_this();
    setNeedsDisplay();
    const auto root = rootViewController_;
    if (root) root->disappear(false, false);
    endEditing(true);
    UIApplication& application = UIApplication::sharedApplication();
    const bool wasKey = isKeyWindow();
    application.removeWindow(this);
    if (wasKey) {
        auto left = application.windows();
        std::erase_if(left, [](const auto& window) { return !canBeKey(*window); });
        application.setKeyWindow(left.empty() ? nullptr : left.back());
    }
    if (root) root->disappear(false, true);
}

void UIWindow::screenTurned() {
    if (fillsScreen_) setFrame({{}, Display::main().size()});
    placeRoot();
}
