// The running application: its delegate with the life cycle, its windows, the status bar, and the opening of
// addresses in other programs.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/CGGeometry.h"
#include "platform/device/NSURL.h"
#include "platform/device/PropertyList.h"

class UIWindow;

/// Which way the interface stands; the codes of the landscapes are swapped against those of the device.
enum UIInterfaceOrientation {
    UIInterfaceOrientationPortrait = 1,
    UIInterfaceOrientationPortraitUpsideDown = 2,
    UIInterfaceOrientationLandscapeRight = 3,
    UIInterfaceOrientationLandscapeLeft = 4
};

struct UILaunchOptions {
    PropertyList remoteNotification;  // the payload that started the client, or none
    std::optional<NSURL> url;         // the address that it was started with
};

/// Methods whose first part only names the application are called by their second part.
class UIApplicationDelegate {
  public:
    virtual ~UIApplicationDelegate() = default;
    virtual bool didFinishLaunchingWithOptions(const UILaunchOptions&) { return true; }
    virtual void applicationWillResignActive() {}
    virtual void applicationDidBecomeActive() {}
    virtual void applicationDidEnterBackground() {}
    virtual void applicationWillEnterForeground() {}
    virtual void applicationWillTerminate() {}
    virtual bool openURL(const NSURL& /*url*/, const std::string& /*sourceApplication*/) { return false; }
    virtual void didRegisterForRemoteNotificationsWithDeviceToken(const NSData& /*token*/) {}
    virtual void didFailToRegisterForRemoteNotificationsWithError(const std::string& /*error*/) {}
    virtual void didReceiveRemoteNotification(const PropertyList& /*payload*/) {}
};

using UIBackgroundTaskIdentifier = int;
inline constexpr UIBackgroundTaskIdentifier UIBackgroundTaskInvalid = 0;

class UIApplication {
  public:
    static UIApplication& sharedApplication();

    std::shared_ptr<UIApplicationDelegate> delegate() const { return delegate_; }
    void setDelegate(std::shared_ptr<UIApplicationDelegate> delegate);

    // ---- life cycle: called by the program's entry, the window system and the headless driver
    /// Hands the launch to the delegate, then makes the application active.
    void launch(const UILaunchOptions& options = {});
    bool isActive() const { return state_ == Active; }
    /// Whether the user can't see the pages: the client is minimised, the machine sleeps, or a window above
    /// the alerts hides them, as the pattern lock does.
    bool isOutOfSight() const;
    void resignActive();
    void becomeActive();
    /// Away from the user and back, with all calls that belong to it, in order.
    void enterBackground();
    void enterForeground();
    void terminate();
    /// Nobody sees it any more, or could answer it.
    bool hasEnded() const { return state_ == Ended; }

    // ---- windows
    /// The visible windows, from back to front: by level, then in the order in which they were shown.
    std::vector<std::shared_ptr<UIWindow>> windows() const;
    std::shared_ptr<UIWindow> keyWindow() const;
    /// Called by UIWindow when it is shown, hidden, made key, or its level changes.
    void addWindow(const std::shared_ptr<UIWindow>& window);
    void removeWindow(const UIWindow* window);
    void setKeyWindow(const std::shared_ptr<UIWindow>& window);
    /// Ends the editing in every window.
    void endEditing();

    // ---- status bar; its frame stays that of the upright device
    UIInterfaceOrientation statusBarOrientation() const { return statusBarOrientation_; }
    void setStatusBarOrientation(UIInterfaceOrientation orientation) { statusBarOrientation_ = orientation; }
    CGRect statusBarFrame() const;
    bool isStatusBarHidden() const { return statusBarHidden_; }
    void setStatusBarHidden(bool hidden);

    /// While disabled the screen doesn't go dark.
    void setIdleTimerDisabled(bool disabled);

    /// Asks for time in the background; `expired` is called when it runs out. UIBackgroundTaskInvalid:
    /// refused.
    UIBackgroundTaskIdentifier beginBackgroundTask(std::function<void()> expired);
    void endBackgroundTask(UIBackgroundTaskIdentifier task);

    // ---- other programs (services/OtherPrograms.h holds the rules)
    bool canOpenURL(const NSURL& url) const;
    bool openURL(const NSURL& url);

    // ---- notices (notices/Notifications.h)
    int applicationIconBadgeNumber() const;
    void setApplicationIconBadgeNumber(int number);

  private:
    enum State { NotRunning, Inactive, Active, Background, Ended };
    struct BackgroundTask {
        UIBackgroundTaskIdentifier id;
        std::function<void()> expired;
        uint64_t call;
    };
    UIApplication() = default;

    std::shared_ptr<UIApplicationDelegate> delegate_;
    State state_ = NotRunning;
    std::vector<std::weak_ptr<UIWindow>> windows_;  // in the order in which they were shown
    std::weak_ptr<UIWindow> keyWindow_;
    UIInterfaceOrientation statusBarOrientation_ = UIInterfaceOrientationPortrait;
    bool statusBarHidden_ = false;
    bool idleTimerDisabled_ = false;
    std::vector<BackgroundTask> backgroundTasks_;
    UIBackgroundTaskIdentifier lastTask_ = 0;
};
