// The client's engine as another program uses it that contains it: start it, install, open and remove apps,
// read and write settings, hand push messages over.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "kestclient/KestClientMain.h"
#include "platform/device/PropertyList.h"

class kestAppDelegate;

class VantroEngine {
  public:
    enum Error { NotStarted = -3, Failed = -2, Missing = -1 };
    using Success = std::function<void()>;
    using Failure = std::function<void(Error)>;
    /// Starts the engine on first use.
    static VantroEngine* getInstance();
    /// Whether the engine runs inside another program.
    static bool isInit();
    /// Ends the facade, and the program's own screen is seen again. The engine itself runs on; the next
    /// getInstance shows it as it was left.
    static void exit();
    const std::shared_ptr<kestAppDelegate>& getdelegate() const { return delegate_; }
    std::string getVersion() const { return KestClientMain::getInstance()->getVersion(); }

    // ---- Kept for the program around the engine; the client itself calls none of them.
    using Sync = std::function<void()>;
    void startSyncGetApps(Sync sync) { syncGetApps_ = std::move(sync); }
    void startSyncSetupApp(Sync sync) { syncSetupApp_ = std::move(sync); }
    void startSyncRemoveApp(Sync sync) { syncRemoveApp_ = std::move(sync); }
    const Sync& startSyncGetApps() const { return syncGetApps_; }
    const Sync& startSyncSetupApp() const { return syncSetupApp_; }
    const Sync& startSyncRemoveApp() const { return syncRemoveApp_; }

    // ---- Apps. The package takes the place of the installed app, or is unpacked over it (mode 0).
    static void setupApp(const std::string& appId, const std::string& package, const Success& onSuccess,
                         const Failure& onError);
    static void upadateApp(const std::string& appId, int mode, const std::string& package,
                           const Success& onSuccess, const Failure& onError);
    static void removeApp(const std::string& appId, const Success& onSuccess, const Failure& onError);
    static void openApp(const std::string& appId, const std::string& parameters);
    static bool isAppExist(const std::string& appId);
    static std::string getAppPath(const std::string& appId);
    static std::string getDifferencePath(const std::string& appId);
    static std::vector<VantroAppInfo> getAppInfos();
    static std::optional<VantroAppInfo> getAppInfo(const std::string& appId);

    // ---- Settings, downloads, push messages. Nothing before the engine runs.
    static void initSettingInfo(const VantroSettingInfo& settings, const VantroRegisterInfo& registration);
    static std::optional<VantroSettingInfo> getSettingInfo();
    static std::optional<VantroRegisterInfo> getRegisterInfo();
    static std::vector<VantroDownloadInfo> getDownloadInfos();
    static bool clearDownload();
    static void pushNotify(const PropertyList& payload);

  private:
    VantroEngine();
    std::shared_ptr<kestAppDelegate> delegate_;
    Sync syncGetApps_, syncSetupApp_, syncRemoveApp_;
};
