// The go-between of a native screen and the engine. A screen has a bridge of its own, asks it for what it
// needs, and hears the answers in the roles that it has taken on. What the engine reports unasked reaches the
// delegates of all bridges.
//
// Bridge.cpp is about apps; BridgeSettings.cpp, BridgeDownloads.cpp and BridgeMessages.cpp hold the rest.
#pragma once

#include <functional>

#include "Classes/bridge/BridgeDelegates.h"
#include "conn/RequestOwners.h"
#include "platform/base/CGGeometry.h"
#include "platform/device/UIApplication.h"
#include "view/screens/EngineBridge.h"

class UIGestureRecognizer;
class UIView;
class UIViewController;

/// Posted by the engine; the last two name the app as "appid".
namespace AppNotice {
inline constexpr const char* ListCompared = "applisthasbeencompared";
inline constexpr const char* Installed = "applicationinstalledfinished";
inline constexpr const char* Uninstalled = "applicationuninstalledfinished";
}  // namespace AppNotice

class Bridge : public Object, public EngineBridge, public AppInstallCaller, public AppListCaller {
  public:
    Bridge();

    WeakRef<ApplicationManagementBridgeDelegate> applicationManagementBridgeDelegate;
    WeakRef<DesktopManagementBridgeDelegate> desktopManagementBridgeDelegate;
    WeakRef<SettingManagementBridgeDelegate> settingManagementBridgeDelegate;
    WeakRef<RegisterManagementBridgeDelegate> registerManagementBridgeDelegate;
    WeakRef<DownloadManagementBridgeDelegate> downloadManagementBridgetDelegate;
    WeakRef<VersionManagementBridgeDelegate> versionManagementBridgetDelegate;

    /// A "script:" command in the name of the home app, with the values of a form.
    using Values = std::vector<std::pair<const char*, std::string>>;
    static void sendCommand(const std::string& command, const Values& values = {});

    enum class Dialog { Text = 0, Connecting = 1, ConnectingWithText = 2, Success = 3, Remove = 4 };
    static void showProcessDialog(Dialog type, const std::string& message = {});

    // ---- Apps
    /// Asks the server. Without an answer the delegate hears why, and then gets the installed apps alone.
    void processAppListRequest();
    /// The installed apps go to the desktop delegate or else, with the others, to the application delegate.
    void processLocalAppListRequest();
    void processShowConnectingDialog();
    void processApplicationInstall(const std::string& appId);
    /// Asks the user first.
    void processApplicationUninstall(const std::string& appId);
    void processEnterApplicationRequest(const std::string& appId);
    std::vector<OpenedApp> getOpenedApps() const;
    void closeApp(const std::string& appId);
    bool tryloadDirectLoadApp() override;
    bool getIsDerectAppLoding() const;
    std::shared_ptr<UIViewController> getCurrentActiveViewController() const;

    // ---- Settings
    void processSettingInfoRequest();
    /// Puts what was typed in force, and tells the user when apps must start anew for it. False, with the
    /// reason, when a value is refused or the settings can't be written.
    bool processSaveSettingInfo(ServerSettings::Values typed, std::string& error);
    void processRegisterInfoRequest();
    /// Tells the user how it went.
    bool processSaveRegisterInfo(const UserDetails& registration);
    void processClearCacheData();
    DeviceInformation processRequestAboutModelData() const;
    /// With versionOnly the version delegate hears the answer; else the update is offered to the user.
    void processUpgrade(bool versionOnly);
    void processUpgradeResponse(const std::string& latest, const std::string& current) override;
    std::string getCurrentVersion() const;

    // ---- Downloads
    void processDownloadingInfoRequest();
    void processDownloadedInfoRequest();
    void processDownloadPause(const DownloadEntry& download);
    void processDownloadRestart(const DownloadEntry& download);
    void processDeleteDownloadFile(bool unfinished, const DownloadEntry& entry);
    /// Offers the file to other programs, from a place on that screen.
    void processDownloadOpenFile(int taskId, const CGRect& from,
                                 const std::shared_ptr<UIViewController>& screen);
    void showDownloadView(bool fromClient) override;
    /// What runs goes on in the background.
    void hideDownloadView();
    bool isDownloadViewShown() override;
    void processDownloadSetTransactionInfo(const DownLoadInfo& download) override;
    void downloadComplete() override;
    void downloadInterrupted() override;

    // ---- Push messages
    static std::vector<PushInfo> getLocalPushList();
    void readPushInfo(const PushInfo& message);
    /// Asks the user first.
    void clearAllPushInfo();
    void requestPushInfo();
    void pushInfoResponse() override;
    bool isPushListShown() override;
    void tryShowPushlistAndRefreshData() override;
    void showClearPushInfoDialog() override;
    /// "09:05  Today" for "yyyy-MM-dd HH:mm:ss"; any other text stays as it is.
    static std::string getDateValue(const std::string& stamp);

    // ---- Orientation and touches
    UIInterfaceOrientation getDeviceOrientation() const;
    bool getIsAllowLand() const;
    void tryTurnDeviceOrientationIfNeed();
    /// A swipe over a page that lies on a native screen scrolls the container that it began on.
    void handlePan(UIGestureRecognizer& pan, const UIView& view);
    void setLastStaticPenDownPoint(CGPoint point);
    void setLastStaticPenUpPoint(CGPoint point);

  private:
    /// For every bridge that lives, and still does when its turn comes.
    static void forEach(const std::function<void(Bridge&)>& visit);
    /// For those whose download screen is on view.
    static void forEachShowingDownloads(const std::function<void(Bridge&)>& visit);
    void onGetAppsCallBack(bool, const JRef<ArrayList*>&) override { processAppListResponse(); }
    void onGetAppsFailure(const JRef<String*>& reason) override;
    void processAppListResponse();
    bool isSetupAppShowProgress() override { return true; }
    /// The screens hear of it as of every other change.
    Hearer onSetupCallBack(bool, const JRef<String*>&) override { return Hearer::Client; }

    CGPoint beginPoint_;
};
