// What the client does when it is launched, put aside, taken up again, called by an address or by a push
// message. It owns the window and starts the engine a second after the launch, behind a splash screen.
#pragma once

#include <memory>
#include <optional>

#include "os/base/String.h"
#include "platform/device/UIApplication.h"
#include "platform/loop/Moment.h"

class DefaultViewController;
class KestNavigationControllerViewController;
class UIWindow;

/// The host in the client's own addresses: kest://HOST/APP/PAGE?QUERY.
inline constexpr const char* OwnUrlPrefix = "kest://open/";

class kestAppDelegate : public UIApplicationDelegate, public Weakable {
  public:
    kestAppDelegate();
    ~kestAppDelegate() override;

    bool didFinishLaunchingWithOptions(const UILaunchOptions& options) override;
    void applicationDidBecomeActive() override;
    void applicationDidEnterBackground() override;
    void applicationWillEnterForeground() override;
    void applicationWillTerminate() override;
    bool openURL(const NSURL& url, const std::string& sourceApplication) override;
    void didRegisterForRemoteNotificationsWithDeviceToken(const NSData& token) override;
    void didFailToRegisterForRemoteNotificationsWithError(const std::string& error) override;
    void didReceiveRemoteNotification(const PropertyList& payload) override;

    /// Starts the engine and puts the root screen into the window.
    void initProgram();
    /// A program around the engine takes the engine's screens away and brings them back as they were.
    void setScreensShown(bool shown);
    /// Does what a push message asks. At the launch some of it waits a little.
    void dopushevent(const PropertyList& payload, bool isOnStart);
    /// At the end the server hears of it, and has a second to answer. What is open is stored before: nobody
    /// knows how much time the desktop leaves.
    bool saysFarewell = false;

  private:
    void showKestApplication();
    void changehomepage();
    void dopusheventbystart(const PropertyList& payload);
    bool openAppPage(const PropertyList& payload);
    void openpushpage();
    void startWipe(double after);
    void wipe();
    void openOwnUrl(const std::string& address);
    void syncIdentity(const std::string& query);
    void storeIdentity(const std::string& esn, const std::string& imsi);
    void stopBackgroundTask();

    std::shared_ptr<UIWindow> window_;
    std::shared_ptr<DefaultViewController> splash_;
    std::shared_ptr<KestNavigationControllerViewController> navController_;
    std::optional<NSURL> reOpenUrl_;  // came before the engine was ready
    Moment enteredBackground_, cameBack_;
    bool wipeWasInterrupted_ = false;  // of an earlier run
    bool hasWiped_ = false;
    UIBackgroundTaskIdentifier backgroundTask_ = UIBackgroundTaskInvalid;
};
