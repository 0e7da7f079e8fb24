#include "platform/screens/UIViewController.h"

#include "platform/device/DeviceRecord.h"
#include "platform/device/UIScreen.h"
#include "platform/loop/RunLoop.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/Display.h"
#include "platform/views/UIWindow.h"

namespace {
constexpr double slideTime = 0.4;
constexpr double timeToLeave = 0.1;  // after which one that was asked for too early tries again
}  // namespace

UIViewController::UIViewController() = default;

UIViewController::~UIViewController() {
    if (view_) view_->controller_ = nullptr;
    if (presented_) presented_->presenting_ = nullptr;
}

// ---- The view

const std::shared_ptr<UIView>& UIViewController::view() {
    if (view_) return view_;
    loadView();
    if (!view_) setView(std::make_shared<UIView>(CGRect({}, UIScreen::mainScreen().applicationFrame().size)));
    viewDidLoad();
    return view_;
}

void UIViewController::setView(const std::shared_ptr<UIView>& view) {
    if (view_) view_->controller_ = nullptr;
    view_ = view;
    if (view) view->controller_ = this;
}

void UIViewController::setTitle(const std::string& title) {
    title_ = title;
    navigationItem()->setTitle(title);
}

const std::shared_ptr<UINavigationItem>& UIViewController::navigationItem() {
    if (!navigationItem_) navigationItem_ = std::make_shared<UINavigationItem>();
    return navigationItem_;
}

UIResponder* UIViewController::nextResponder() const {
    return view_ ? view_->superview() : nullptr;
}

void UIViewController::setWantsFullScreenLayout(bool wants) {
    if (wants == fullScreen_) return;
    fullScreen_ = wants;
    if (UIWindow* window = view_ ? view_->window() : nullptr) window->placeRoot();
}

// ---- Coming and going

void UIViewController::appear(bool animated, bool done) {
    const auto self = weak_from_this().lock();
    if (!done && (seen_ == Seen::No || seen_ == Seen::Leaves)) {
        view();
        seen_ = Seen::Comes;
        if (!animated) ++suddenArrivals_;
        viewWillAppear(animated);
    } else if (done && seen_ == Seen::Comes) {
        seen_ = Seen::Yes;
        viewDidAppear(animated);
    }
}

void UIViewController::disappear(bool animated, bool done) {
    const auto self = weak_from_this().lock();
    if (!done && (seen_ == Seen::Yes || seen_ == Seen::Comes)) {
        seen_ = Seen::Leaves;
        viewWillDisappear(animated);
    } else if (done && seen_ == Seen::Leaves) {
        seen_ = Seen::No;
        viewDidDisappear(animated);
    }
}

// ---- Presenting

std::shared_ptr<UIViewController> UIViewController::topmostPresentedViewController() {
    std::shared_ptr<UIViewController> top = shared_from_this();
    while (top->presented_) top = top->presented_;
    return top;
}

void UIViewController::presentViewController(const std::shared_ptr<UIViewController>& screen, bool animated,
                                             std::function<void()> completion) {
    if (!screen || screen.get() == this || screen->presenting_) return;
    // Inside a navigation controller the whole of it presents.
    if (navigationController_)
        return navigationController_->presentViewController(screen, animated, completion);
    if (presented_) {  // one at a time; the screen on top may present the next
        if (presented_->isBeingDismissed())
            RunLoop::main().callAfter(timeToLeave, this, [=, this] {
                if (view()->window()) presentViewController(screen, animated, completion);
            });
        return;
    }
    const auto self = shared_from_this();
    std::shared_ptr<UIView> window;
    if (UIWindow* own = view()->window()) window = own->shared_from_this();
    if (!window) window = UIApplication::sharedApplication().keyWindow();
    if (!window) return;

    presented_ = screen;
    screen->presenting_ = this;
    screen->moving_ = Moving::In;
    const std::shared_ptr<UIView> view = screen->view();
    UIWindow::turnFor(*screen);
    const CGRect place = static_cast<UIWindow*>(window.get())->areaForScreen(*screen);
    disappear(animated, false);
    screen->appear(animated, false);
    window->addSubview(view);
    const auto done = [self, screen, animated, completion](bool) {
        if (screen->moving_ == Moving::In) screen->moving_ = Moving::No;
        self->disappear(animated, true);
        screen->appear(animated, true);
        if (completion) completion();
    };
    view->setFrame(place);
    if (!animated) return done(true);
    view->setFrame(place.offset(0, window->bounds().size.height - place.origin.y));
    UIView::transitionWithView(
        window, slideTime, UIViewAnimationOptionCurveEaseOut, [&] { view->setFrame(place); }, done);
}

void UIViewController::dismissViewControllerAnimated(bool animated, std::function<void()> completion) {
    const auto self = shared_from_this();
    if (!presented_) {
        if (presenting_) return presenting_->dismissViewControllerAnimated(animated, completion);
        if (navigationController_)
            return navigationController_->dismissViewControllerAnimated(animated, completion);
        return;
    }
    const std::shared_ptr<UIViewController> screen = presented_;
    if (screen->moving_ == Moving::Out) return;
    if (screen->presented_) screen->dismissViewControllerAnimated(false);
    screen->moving_ = Moving::Out;
    screen->disappear(animated, false);
    if (this->view()->window()) appear(animated, false);  // else both are covered
    const std::shared_ptr<UIView> view = screen->view();
    const auto done = [self, screen, view, animated, completion](bool) {
        view->removeFromSuperview();
        screen->moving_ = Moving::No;
        screen->presenting_ = nullptr;
        if (self->presented_ == screen) self->presented_ = nullptr;
        Display::main().turnWithDevice();
        screen->disappear(animated, true);
        self->appear(animated, true);
        if (completion) completion();
    };
    if (!animated || !view->window()) return done(true);
    UIView::transitionWithView(
        view->window()->shared_from_this(), slideTime, UIViewAnimationOptionCurveEaseIn,
        [&] { view->setFrame(view->frame().offset(0, view->window()->bounds().size.height)); }, done);
}

// ---- Orientation

bool UIViewController::shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) {
    return supportedInterfaceOrientations() & 1u << orientation;
}

UIInterfaceOrientation UIViewController::preferredInterfaceOrientationForPresentation() {
    return Display::main().interfaceOrientation();
}

void UIViewController::rotate(UIInterfaceOrientation orientation, double duration, bool done) {
    const auto self = weak_from_this().lock();
    if (done)
        didRotateFromInterfaceOrientation(orientation);
    else
        willRotateToInterfaceOrientation(orientation, duration);
    if (presented_) presented_->rotate(orientation, duration, done);
}
