#include "platform/screens/UINavigationController.h"

#include <algorithm>

#include "platform/device/NSBundle.h"
#include "platform/device/UIScreen.h"
#include "platform/views/UIWindow.h"

namespace {
constexpr double pushTime = 0.35;
}  // namespace

UINavigationController::UINavigationController(const std::shared_ptr<UIViewController>& root) {
    if (root) stack_.push_back(root), root->navigationController_ = this;
}

UINavigationController::~UINavigationController() {
    for (const auto& screen : stack_) screen->navigationController_ = nullptr;
}

void UINavigationController::loadView() {
    setView(std::make_shared<UIView>(CGRect({}, UIScreen::mainScreen().applicationFrame().size)));
    const auto& all = view();
    holder_ = std::make_shared<UIView>();
    holder_->setClipsToBounds(true);
    bar_ = std::make_shared<UINavigationBar>();
    bar_->setBarStyle(barStyle_);
    all->addSubview(holder_);
    all->addSubview(bar_);
    placeScreen();
    if (!stack_.empty()) show(nullptr, true, false);
}

/// Bar and screen share the view's height and grow with it.
void UINavigationController::placeScreen() {
    if (!holder_) return;
    const CGSize size = view()->bounds().size;
    const CGFloat top = navigationBarHeight();
    bar_->setFrame({0, 0, size.width, UINavigationBar::Height});
    bar_->setHidden(barHidden_);
    bar_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
    holder_->setFrame({0, top, size.width, size.height - top});
    holder_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    if (shown_) shown_->view()->setFrame(holder_->bounds());
}

std::shared_ptr<UIViewController> UINavigationController::topViewController() const {
    return stack_.empty() ? nullptr : stack_.back();
}

std::shared_ptr<UIViewController> UINavigationController::visibleViewController() const {
    const auto top = presentedViewController() ? presentedViewController() : topViewController();
    return top ? top->topmostPresentedViewController() : nullptr;
}

void UINavigationController::pushViewController(const std::shared_ptr<UIViewController>& screen,
                                                bool animated) {
    if (!screen || screen == topViewController()) return;
    // One that there is only once may lie among the screens of another app, or below others of this one.
    if (UINavigationController* other = screen->navigationController()) {
        auto others = other->viewControllers();
        std::erase(others, screen);
        other->setViewControllers(others);
    }
    const auto from = topViewController();
    stack_.push_back(screen);
    screen->navigationController_ = this;
    show(from, true, animated);
}

std::shared_ptr<UIViewController> UINavigationController::popViewControllerAnimated(bool animated) {
    if (stack_.size() < 2) return {};
    const auto screen = stack_.back();
    popToViewController(stack_[stack_.size() - 2], animated);
    return screen;
}

void UINavigationController::popToViewController(const std::shared_ptr<UIViewController>& screen,
                                                 bool animated) {
    const auto place = std::find(stack_.begin(), stack_.end(), screen);
    if (place == stack_.end() || place + 1 == stack_.end()) return;
    setViewControllers({stack_.begin(), place + 1}, animated);
}

void UINavigationController::setViewControllers(const std::vector<std::shared_ptr<UIViewController>>& stack,
                                                bool animated) {
    const auto old = std::exchange(stack_, stack);
    const auto from = old.empty() ? nullptr : old.back();
    for (const auto& screen : stack_) screen->navigationController_ = this;
    const bool forward = std::find(old.begin(), old.end(), topViewController()) == old.end();
    if (from != topViewController()) show(from, forward, animated);
    for (const auto& screen : old)
        if (std::find(stack_.begin(), stack_.end(), screen) == stack_.end() &&
            screen->navigationController_ == this)
            screen->navigationController_ = nullptr;
    showItemOfTopScreen();
}

void UINavigationController::showItemOfTopScreen() {
    if (!bar_ || stack_.empty()) return;
    const auto back = std::make_shared<UIBarButtonItem>("‹ " + NSLocalizedString("screens.back"), this,
                                                        [this] { popViewControllerAnimated(true); });
    bar_->setTopItem(stack_.back()->navigationItem());
    bar_->setBackItem(stack_.size() > 1 ? back : nullptr);
}

void UINavigationController::show(const std::shared_ptr<UIViewController>& from, bool forward,
                                  bool animated) {
    if (!holder_) return;  // shown when the view is made
    const auto self = weak_from_this().lock();
    const std::shared_ptr<UIViewController> to = topViewController();
    if (from) leavePresentedTo(*from);
    // What comes up below a screen that fills the window is seen only when that one goes.
    const bool isCovered = presented_ && !presented_->isBeingDismissed();
    const bool seen = view()->window() && !isCovered;
    shown_ = to;
    animated = animated && seen && from && to;
    if (from && seen) from->disappear(animated, false);
    if (to) {
        const std::shared_ptr<UIView> view = to->view();
        view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
        view->setFrame(holder_->bounds());
        if (seen) to->appear(animated, false);
        if (to != shown_) {  // a page that has heard of its new size has closed the screen
            if (!from || from == shown_) return;
            from->view()->removeFromSuperview();
            return from->disappear(animated, true);
        }
        if (forward || !from)
            holder_->addSubview(view);
        else
            holder_->insertSubview(view, 0);
        showItemOfTopScreen();
    }
    const auto done = [self, this, from, to, seen, animated](bool) {
        if (to && to == shown_) takePresentedFrom(*to);
        // Another change may have brought the old screen back meanwhile.
        if (from && from != shown_ && from->view()->superview() == holder_.get())
            from->view()->removeFromSuperview();
        if (from && seen) from->disappear(animated, true);
        if (to && seen) to->appear(animated, true);
    };
    if (!animated) return done(true);
    const CGRect place = holder_->bounds();
    const CGFloat width = place.size.width;
    const std::shared_ptr<UIView> coming = to->view(), going = from->view();
    coming->setFrame(place.offset(forward ? width : -width / 3, 0));
    UIView::transitionWithView(
        this->view(), pushTime, UIViewAnimationOptionCurveEaseOut,
        [&] {
            coming->setFrame(place);
            going->setFrame(place.offset(forward ? -width / 3 : width, 0));
        },
        done);
}

/// A screen that is covered takes along what lies over it.
void UINavigationController::leavePresentedTo(UIViewController& covered) {
    const bool stays =
        std::ranges::find(stack_, &covered, &std::shared_ptr<UIViewController>::get) != stack_.end();
    if (!presented_ || presented_->isBeingDismissed() || !stays) return;
    UIWindow::coverPresented(*this);
    covered.presented_ = std::exchange(presented_, nullptr);
    covered.presented_->presenting_ = &covered;
    if (!view()->window()) return;
    UIViewController::appear(false, false);
    UIViewController::appear(false, true);
}

void UINavigationController::takePresentedFrom(UIViewController& uncovered) {
    if (presented_ || !uncovered.presented_) return;
    presented_ = std::exchange(uncovered.presented_, nullptr);
    presented_->presenting_ = this;
    UIWindow::uncoverPresented(*this);
}

void UINavigationController::setNavigationBarHidden(bool hidden) {
    if (hidden == barHidden_) return;
    barHidden_ = hidden;
    placeScreen();
}

void UINavigationController::setBarStyle(UIBarStyle style) {
    barStyle_ = style;
    if (bar_) bar_->setBarStyle(style);
}

// ---- The top screen has the say

bool UINavigationController::shouldAutorotate() {
    return stack_.empty() || stack_.back()->shouldAutorotate();
}
unsigned UINavigationController::supportedInterfaceOrientations() {
    return stack_.empty() ? unsigned{UIInterfaceOrientationMaskAll}
                          : stack_.back()->supportedInterfaceOrientations();
}
bool UINavigationController::shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) {
    return stack_.empty() || stack_.back()->shouldAutorotateToInterfaceOrientation(orientation);
}
UIInterfaceOrientation UINavigationController::preferredInterfaceOrientationForPresentation() {
    return stack_.empty() ? UIInterfaceOrientationPortrait
                          : stack_.back()->preferredInterfaceOrientationForPresentation();
}

void UINavigationController::appear(bool animated, bool done) {
    UIViewController::appear(animated, done);
    const auto top = shown_;
    if (!top) return;
    top->appear(animated, done);
    if (done && top == shown_) takePresentedFrom(*top);  // it had to wait for another one to leave
}
void UINavigationController::disappear(bool animated, bool done) {
    UIViewController::disappear(animated, done);
    if (const auto top = shown_) top->disappear(animated, done);
}
void UINavigationController::rotate(UIInterfaceOrientation orientation, double duration, bool done) {
    UIViewController::rotate(orientation, duration, done);
    if (done) placeScreen();  // a screen that took its new size early has grown twice
    if (const auto top = shown_) top->rotate(orientation, duration, done);
}
