// Module 1: runs the "script:" commands with which pages, scripts and screens steer the client: windows and
// apps, leaving, settings, registration, downloads, previews, push messages and app management.
//
// LogicManagerModule.cpp takes events and finds the command, CommandTable.cpp lists them all; the commands
// themselves stand in LogicManagerModuleApps.cpp, LogicManagerModuleDownloads.cpp,
// LogicManagerModulePush.cpp, LogicManagerModuleSettings.cpp and LogicManagerModuleRegistration.cpp. Commands
// answer through alerts and pages, never through a result.
#pragma once

#include "conn/ServerSettings.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/Module.h"
#include "event/PushEvent.h"
#include "os/base/String.h"
#include "os/net/OaSetInfo.h"
#include "platform/loop/RunLoop.h"

class AppDataInfo;
class DownloadEvent;
struct DownloadFields;
class HashMap;
class HtmlPage;
class HttpRspEvent;
class LinkerHashMap;
class SmartReqEvent;
class SrvManager;
class Window;

class LogicManagerModule : public Module, public Weakable {
  public:
    /// The module of the running client, or none before its modules are made.
    static LogicManagerModule* instance();

    LogicManagerModule();
    ~LogicManagerModule() override;

    int getModuleId() override { return ModuleLogic; }
    int handleEvent(EventObj& event) override;
    void processExecuteScriptEvent(ExecuteScriptEvent& event);
    /// Keeps the start-up picture that the version query has fetched.
    void handleHttpRspEvent(HttpRspEvent& event);
    void processSmartReq(SmartReqEvent& event);

    /// How an app of the server's list stands against the installed one; none for any other app.
    JRef<AppDataInfo*> getAppInfo(const JRef<String*>& appId) const;
    SrvManager& srvManager() const { return *srvManager_; }

    // ---- Windows, apps, leaving.
    void doClose(ExecuteScriptEvent& event);
    void doSaveFile();
    void doCancelSaveFile();
    void doShowAnnounce();
    void doLoadAppList();
    void doSms(ExecuteScriptEvent& event);
    void doMakeCall(ExecuteScriptEvent& event);
    void doGoHome();
    void doClosePushListPage();
    void doApplicationSwitching();
    void goAppHome(ExecuteScriptEvent& event);
    void doCloseDownLoadManager();
    void doLoadDirectApp();
    /// After the server's settings were saved, perhaps by the form of a page. It opens again if it isn't
    /// open, and asks before it starts anew with another server.
    void goOnWithStartApp(const JRef<HtmlPage*>& sentForm, bool isOtherServer);
    void doReloadApp(ExecuteScriptEvent& event);
    void doExitApp(ExecuteScriptEvent& event);
    void doExitAllApp();
    void doRefresh(ExecuteScriptEvent& event);
    void doRecord(ExecuteScriptEvent& event);
    /// Starts the app in front anew; with an id that app, which has been installed or updated, now or before
    /// it has come to the front.
    void doCloseSrv(const JRef<String*>& updated, bool comesToFront = false);
    /// The app starts anew as after an update. The page of a form that has been sent closes before, unless it
    /// is the only one or holds more than the form.
    void userHasRegistered(HtmlPage& page, bool byForm);
    /// The other apps still show what is the last user's: each starts anew when it is seen next, as after an
    /// update. So does one whose user has only corrected his details, which looks the same.
    void deviceHandedOn(const HtmlPage* byForm);
    void doBrowser(ExecuteScriptEvent& event);
    void doOpen(ExecuteScriptEvent& event);

    // ---- Downloads, previews, caches, push messages. Texts are what follows "script:".
    void processDownloadEvent(const DownloadEvent& download);
    void doDownLoadFile(const JRef<String*>& command, const JRef<LinkerHashMap*>& parameters,
                        bool background = false);
    void doDownloadOpenFile(const JRef<String*>& command);
    void doDownLoadFileScript(const JRef<String*>& command, const JRef<String*>& appId,
                              const JRef<Object*>& callbackRecord);
    void doPreviewFile(const JRef<String*>& command);
    void doGetClientVersion(bool background, bool versionInfoOnly);
    void doDownloadClientPackge(const JRef<String*>& url);
    void doClearAllCache();
    void doRemoveImmediate(const JRef<String*>& appId, const WeakRef<Object>& callbackRecord);
    void doClearPushMsg();
    void doClosePush(const JRef<String*>& command);
    void doOpenPushPage(const JRef<String*>& command);
    void doPush(PushEventKind kind, ExecuteScriptEvent& event);

    // ---- Settings, about, help, registration, demo centre.
    void doSetting();
    void openUserDefinedSetting(ExecuteScriptEvent& event);
    void doSaveSetting(ExecuteScriptEvent& event);
    /// Puts what was typed in force. The user goes on in the start app, once he has read of it.
    static ServerSettings::Outcome saveServer(const ServerSettings::Values& typed,
                                              const JRef<String*>& asker = nullptr,
                                              const JRef<String*>& pageId = nullptr);
    void saveAdvancedInfo(ExecuteScriptEvent& event);
    void doHelp();
    void doAbout();
    void doRegister();
    void doSaveUserInfo(ExecuteScriptEvent& event);
    int enterDemo(const JRef<String*>& asker = nullptr);

    /// Starts over with the server in force; with the tip the user is told.
    static void resetNetworkInfo(bool showTip, const JRef<String*>& message);
    /// False when that setting is in force already.
    static bool switchDemocenterAndBaseclient(NetWorkSettingType type);
    /// Asks the server for the latest client, or only for what there is to know about it.
    static void resetnetworkCallBackTimeProc(bool background = true, bool versionInfoOnly = false);

  private:
    friend struct Command;

    void popMenu(const JRef<String*>& command);
    void processDownloadRequest(const DownloadFields& download);
    void requestForScript(const DownloadEvent& download);
    /// Asks about the app of a "?id=" command, and passes it on when the user agrees.
    void askAboutApp(const JRef<String*>& command, const char* messageKey,
                     const std::function<void(const JRef<String*>&)>& agreed);
    void askToSetUp(const JRef<String*>& command, const char* messageKey);
    /// Opens markup as a page of the current app, or of the app given.
    void openPageText(const JRef<String*>& markup, const JRef<String*>& basePath = nullptr,
                      const JRef<String*>& appId = nullptr);
    /// A page of the bundle with its marks filled; tells the user when it is missing.
    void openBundlePage(const char* name, const HashMap& values = {},
                        const JRef<String*>& basePath = nullptr);
    /// A value of the page's form, empty when it isn't there.
    static JRef<String*> postedValue(const ExecuteScriptEvent& event, const char* name);
    void requestExitApp(const JRef<String*>& appId);
    /// Now, or when it is seen next. Asks where somebody is at work.
    void startAnew(Window& window);

    JRef<SrvManager*> srvManager_;
    RunLoop::CallId usersVersionQuery_ = 0;
};
