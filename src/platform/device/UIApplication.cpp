#include "platform/device/UIApplication.h"

#include <algorithm>

#include "platform/device/DeviceRecord.h"
#include "platform/device/ScreenSaver.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/loop/RunLoop.h"
#include "platform/notices/Notifications.h"
#include "platform/services/OtherPrograms.h"
#include "platform/views/Display.h"
#include "platform/views/UIWindow.h"

namespace {
constexpr CGFloat statusBarHeight = 20;
constexpr NSTimeInterval backgroundTime = 600;

void tell(const char* notice) {
    NSNotificationCenter::defaultCenter().postNotificationName(notice);
}
}  // namespace

UIApplication& UIApplication::sharedApplication() {
    static UIApplication* application = new UIApplication;  // windows that die last still find it
    return *application;
}

void UIApplication::setDelegate(std::shared_ptr<UIApplicationDelegate> delegate) {
    delegate_ = std::move(delegate);
}

void UIApplication::launch(const UILaunchOptions& options) {
    state_ = Inactive;
    if (delegate_) {
        const auto delegate = delegate_;
        delegate->didFinishLaunchingWithOptions(options);
        if (options.url) delegate->openURL(*options.url, "");
    }
    becomeActive();
}

void UIApplication::resignActive() {
    if (state_ != Active) return;
    if (delegate_) delegate_->applicationWillResignActive();
    state_ = Inactive;
}

void UIApplication::becomeActive() {
    if (state_ != Inactive) return;
    state_ = Active;
    if (delegate_) delegate_->applicationDidBecomeActive();
    tell(UIApplicationDidBecomeActiveNotification);
}

void UIApplication::enterBackground() {
    resignActive();
    if (state_ != Inactive) return;
    state_ = Background;
    if (delegate_) delegate_->applicationDidEnterBackground();
    tell(UIApplicationDidEnterBackgroundNotification);
}

void UIApplication::enterForeground() {
    if (state_ != Background) return;
    if (delegate_) delegate_->applicationWillEnterForeground();
    tell(UIApplicationWillEnterForegroundNotification);
    // Its clock may be that of the evening.
    Display::main().setNeedsDisplayInRect({0, 0, Display::main().size().width, statusBarHeight});
    state_ = Inactive;
    becomeActive();
}

bool UIApplication::isOutOfSight() const {
    const auto shown = windows();
    return state_ == Background || (!shown.empty() && shown.back()->windowLevel() > UIWindowLevelAlert);
}

void UIApplication::terminate() {
    if (state_ == NotRunning || state_ == Ended) return;
    resignActive();
    state_ = Ended;
    if (delegate_) delegate_->applicationWillTerminate();
    Notifications::shared().stopListening();
}

std::vector<std::shared_ptr<UIWindow>> UIApplication::windows() const {
    std::vector<std::shared_ptr<UIWindow>> shown;
    for (const auto& window : windows_)
        if (auto alive = window.lock()) shown.push_back(std::move(alive));
    std::stable_sort(shown.begin(), shown.end(),
                     [](const auto& a, const auto& b) { return a->windowLevel() < b->windowLevel(); });
    return shown;
}

std::shared_ptr<UIWindow> UIApplication::keyWindow() const {
    return keyWindow_.lock();
}

void UIApplication::addWindow(const std::shared_ptr<UIWindow>& window) {
    removeWindow(window.get());
    windows_.push_back(window);
}

void UIApplication::removeWindow(const UIWindow* window) {
    std::erase_if(windows_, [window](const std::weak_ptr<UIWindow>& known) {
        const auto alive = known.lock();
        return !alive || alive.get() == window;
    });
}

void UIApplication::setKeyWindow(const std::shared_ptr<UIWindow>& window) {
    keyWindow_ = window;
}

void UIApplication::endEditing() {
    for (const auto& window : windows()) window->endEditing(true);
}

CGRect UIApplication::statusBarFrame() const {
    return {0, 0, DeviceRecord::current().screen.width, statusBarHidden_ ? 0 : statusBarHeight};
}

void UIApplication::setStatusBarHidden(bool hidden) {
    if (hidden == statusBarHidden_) return;
    statusBarHidden_ = hidden;
    Display::main().statusBarChanged();
}

void UIApplication::setIdleTimerDisabled(bool disabled) {
    if (idleTimerDisabled_ == disabled) return;
    idleTimerDisabled_ = disabled;
    keepScreenAwake(disabled);
}

UIBackgroundTaskIdentifier UIApplication::beginBackgroundTask(std::function<void()> expired) {
    const UIBackgroundTaskIdentifier task = ++lastTask_;
    const auto call = RunLoop::main().callAfter(backgroundTime, [this, task] {
        const auto it = std::find_if(backgroundTasks_.begin(), backgroundTasks_.end(),
                                     [task](const BackgroundTask& known) { return known.id == task; });
        if (it == backgroundTasks_.end()) return;
        const auto tellExpired = it->expired;
        backgroundTasks_.erase(it);
        if (tellExpired) tellExpired();
    });
    backgroundTasks_.push_back({task, std::move(expired), call});
    return task;
}

void UIApplication::endBackgroundTask(UIBackgroundTaskIdentifier task) {
    std::erase_if(backgroundTasks_, [task](const BackgroundTask& known) {
        if (known.id == task) RunLoop::main().cancel(known.call);
        return known.id == task;
    });
}

bool UIApplication::canOpenURL(const NSURL& url) const {
    return OtherPrograms::shared().canOpen(url);
}
bool UIApplication::openURL(const NSURL& url) {
    return OtherPrograms::shared().open(url);
}

int UIApplication::applicationIconBadgeNumber() const {
    return Notifications::shared().badge();
}
void UIApplication::setApplicationIconBadgeNumber(int number) {
    Notifications::shared().setBadge(number);
}
