// Removes an app with all that belongs to it: its folder, its database, its drafts, its push
// messages, its rights to the device and its window.
#include "conn/DeviceActions.h"
#include "conn/Http.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "html/view/rows/AppEntryPage.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSThread.h"
#include "view/cache/CacheManager.h"
#include "view/cache/DatabaseManager.h"
#include "view/device/location/PassiveLocateManager.h"
#include "view/progress/ProgressManager.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"

void SrvManager::removeBehindDialog(const JRef<String*>& appId, const WeakRef<Object>& caller) {
    ProgressManager::getInstance()->showUninstallDialog([kept = JRef<SrvManager*>(this), appId, caller] {
        return kept->processRemoveScript(appId, caller) == 1;
    });
}

int SrvManager::processRemoveScript(const JRef<String*>& id, const WeakRef<Object>& waiting) {
    const JRef<String*> appId = Utils::appIdFrom(id);
    WinManagerModule* windows = WinManagerModule::instance();
    const auto closeApp = [&] {
        CloseApplicationEvent close(appId);
        if (windows && !appId->equals(HomeAppId) && windows->findWindow(appId)) windows->handleEvent(close);
    };
    // At once: pages that close may still run scripts from the app's folder. Who waits may be such a page.
    if (!waiting) closeApp();
    const JRef<OaSetInfo*> server = Global::getGlobal()->getServerOf(appId);  // its folder tells
    const int result = removeService(appId);
    auto* caller = dynamic_cast<AppListCaller*>(waiting.get());
    if (result != 1) {
        KEST_LOG(LogError, "The app [%s] can't be removed", appId->c_str());
        if (caller)
            caller->onRemoveCallBack(false);
        else
            upDateAppList();
        return result;
    }
    // Or the app would be back when its update has come.
    while (const JRef<HttpReqInfo*> update = packageUnderWay(appId))
        Http::getInstance()->removeInfoByRequestID(update->requestId, {RequestOutcome::Interrupted});
    sendRemoveServiceReq(appId, server);
    Utils::countermandPush(appId);
    Utils::forgetDeviceAccess(appId);
    PassiveLocateManager::appRemoved(appId);
    Utils::refreshHomePage();
    DatabaseManager& databases = *DatabaseManager::getInstance();
    databases.deleteSysDataBase(appId);
    appsChanged("applicationuninstalledfinished", appId);
    if (caller) caller->onRemoveCallBack(true);
    // Who installs the app anew may have given it a new one.
    const bool hasDatabase = databases.getAppDb(appId);
    closeApp();
    // Its pages may have written as they closed.
    if (!Utils::isAppExist(appId)) NSFileManager::removeItem(Utils::getCurrentAppPath(appId));
    if (!hasDatabase) databases.deleteSysDataBase(appId);
    CacheManager::getInstance()->deleteApp(appId);
    return 1;
}

int SrvManager::removeService(const JRef<String*>& id) {
    // Anything but a single name would take other apps along. Without its start page the client is lost.
    if (!Utils::isSingleName(id) || id->equalsIgnoreCase(HomeAppId)) return 0;
    const std::string folder = Utils::getCurrentAppPath(id);
    if (NSFileManager::isMissing(folder)) return 1;
    // Gone at once and as a whole, however large it is. What a killed client leaves here goes at its next
    // start.
    static int count = 0;
    const std::string aside = Utils::rootPath() + "/data/tmp/removed_" + std::to_string(count++);
    NSFileManager::createFolder(Utils::rootPath() + "/data/tmp");
    NSFileManager::removeItem(aside);
    // First: one that came with the client would be back at the next start. It counts only while there
    // is no such app, and tells the version that nobody wants.
    const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(id);
    const auto note = [mark = Utils::removalMark(id->str()),
                       version = std::string(app ? cText(app->version) : "")] {
        return NSFileManager::createFolder(mark.substr(0, mark.rfind('/'))) &&
               NSFileManager::writeFile(mark, version);
    };
    const bool isNoted = note();
    if (!NSFileManager::moveItem(folder, aside)) return 0;
    NSThread::detachNewThread([=] {
        NSFileManager::removeItem(aside);
        if (!isNoted) note();  // a full disk has room now
    });
    return 1;
}

void SrvManager::sendRemoveServiceReq(const JRef<String*>& appId, const JRef<OaSetInfo*>& server) {
    auto* request = new HttpReqEvent(appId, RequestUninstallApp);
    request->server = server;
    request->background = true;
    request->method = 1;
    EventManager::getInstance()->postEvent(ModuleConnect, request);
}

void SrvManager::upDateAppList() {
    const WinManagerModule* windows = WinManagerModule::instance();
    if (!windows) return;
    for (const JRef<HtmlPage*>& page : windows->openPages()) {
        if (isOwnPage(*page, DetailPageId)) page->closePage();
        const JRef<AppDataInfo*> app = comparedApp(AppEntryPage::appOf(*page));
        if (app) page->loadFromXhtml(AppEntryPage::markupOf(*app), false);
    }
    updateSrvManagerPage(false);
}
