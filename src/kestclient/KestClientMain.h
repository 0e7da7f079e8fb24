// The one object that brings the engine up and holds it: settings, texts, the five modules and the queue of
// their events. Its first use runs the whole start-up.
#pragma once

#include <memory>
#include <vector>

#include "kestclient/VantroRecords.h"
#include "os/base/String.h"

class EventManager;
class EventObj;
class Global;
class ResMng;

class KestClientMain {
  public:
    static KestClientMain* getInstance();
    /// The client that runs, or none: never starts one.
    static KestClientMain* running() { return instance_; }
    static void release();

    /// Queues an event for a module. Events are handled one at a time on the main thread, in the order in
    /// which they were posted, never inside the handler that posts them. Any thread may call this.
    static void postEvent(int module, EventObj* event);
    bool onEvent(EventObj* event);

    EventManager* eventManager() const { return eventManager_.get(); }

    // ---- For programs that embed the client.
    void openApp(const std::string& appId, const std::string& parameters);
    bool removeApp(const std::string& appId);
    /// Installs an app's package over the installed app, or with mode 1 in its place. False leaves the old
    /// one as it was.
    bool upadateApp(const std::string& appId, int mode, const std::string& package);
    std::string getDifferencePath(const std::string& appId);
    std::string getApppath(const std::string& appId);
    bool isAppExist(const std::string& appId);
    std::string getVersion();
    VantroSettingInfo getSetting();
    void setSeting(const VantroSettingInfo& settings);
    VantroRegisterInfo getRegister();
    void setRegister(const VantroRegisterInfo& registration);
    std::vector<VantroAppInfo> getVantroAppInfos();
    /// The unfinished downloads, then the downloaded files.
    std::vector<VantroDownloadInfo> getDownloadInfos();
    bool clearDownload() { return true; }  // what was downloaded stays

  private:
    KestClientMain();
    ~KestClientMain();
    void OnAppInitData();
    void OnAppFreeData();

    static KestClientMain* instance_;
    std::unique_ptr<Global> global_;
    std::unique_ptr<ResMng> resMng_;
    std::unique_ptr<EventManager> eventManager_;
};
