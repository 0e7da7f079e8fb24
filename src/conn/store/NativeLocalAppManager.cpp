#include "conn/store/NativeLocalAppManager.h"

#include <algorithm>

#include "conn/DeviceActions.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/device/UIApplication.h"
#include "platform/services/SchemeHandlers.h"

namespace {

constexpr char Marker[] = "nosignfile.txt";
enum AppType { InstalledByAddress = 2, HasHomePage = 3 };

/// With a slash at its end. Empty for an id that is no single name.
std::string folderOf(const JRef<String*>& appId) {
    return Utils::isSingleName(appId) ? Utils::GetNativeAppIdPath(appId)->str() : std::string();
}

bool isOnDevice(const NApplicationInfo& app) {
    JRef<String*> scheme = app.appEntry;
    return Utils::canOpenUrlWithUrlStr(scheme);
}

bool hasMarker(const NApplicationInfo& app) {
    return NSFileManager::fileExistsAtPath(folderOf(app.appId) + Marker);
}

/// Of an app that has a folder. One that was installed stays so until the device really says otherwise.
bool countsAsInstalled(const NApplicationInfo& local) {
    return isOnDevice(local) || (!hasMarker(local) && SchemeHandlers::isInDoubt());
}

void setState(NApplicationInfo& app, NativeAppState state) {
    static constexpr const char* texts[] = {"common.notdownload", "common.notsetup", "common.setuped",
                                            "common.localsetuped"};
    app.appState = state;
    app.stateText = ResMng::getResVal(texts[state - NativeNotDownloaded]);
}

JRef<NApplicationInfo*> getServiceInfoFromXml(const DomElement& root) {
    const auto text = [&](const char* name) {
        const JRef<DomElement*> element = root.selectChildNode(name);
        return element ? element->getText()->trim() : newString("");
    };
    const auto attribute = [&](const char* name, const char* attributeName) {
        const JRef<DomElement*> element = root.selectChildNode(name);
        return element ? element->getAttribute(attributeName) : newString("");
    };
    const JRef<NApplicationInfo*> app = new NApplicationInfo();
    app->serverAppId = text("appid");
    app->appId = app->serverAppId->toLowerCase();
    app->appName = text("appname");
    app->version = text("version");
    app->description = text("description");
    app->releaseDate = text("date");
    app->fileSize = text("filesize");
    app->appEntry = text("urlscheme");
    if (root.selectChildNode("apptype")) app->appType = text("apptype")->parseToInt(-1);
    if (app->appType == HasHomePage) app->plistDownloadUrl = attribute("homepage", "src");
    if (app->appType == InstalledByAddress) app->plistDownloadUrl = text("iosplisturl");
    if (const std::string logo = attribute("icon", "logo")->str(); !logo.empty())
        app->artworkUrl = newString(
            Utils::normalizedPath(folderOf(app->appId) + logo.substr(logo.starts_with("res:") ? 4 : 0)));
    return app;
}

/// Null unless the folder of that name holds the description of the app of that name.
JRef<NApplicationInfo*> getAppDataInfo(const JRef<String*>& appId) {
    const std::string folder = folderOf(appId);
    if (folder.empty() || !NSFileManager::fileExistsAtPath(folder + "config.xml")) return nullptr;
    const JRef<DomElement*> root = DomParser::parseXmlFile(newString(folder + "config.xml"));
    const JRef<NApplicationInfo*> app = root ? getServiceInfoFromXml(*root) : nullptr;
    return app && app->appId->equals(appId) ? app : nullptr;
}

void createNoInstallSign(const std::string& folder) {
    if (NSFileManager::createFolder(folder)) NSFileManager::appendToFile(folder + Marker, "");
}

void sendCommand(const std::string& command, const NApplicationInfo& app) {
    auto* event = new ExecuteScriptEvent(newString(command), newString(HomeAppId));
    event->postParam = new LinkerHashMap();
    event->postParam->put("appName", app.appName->c_str());
    EventManager::getInstance()->postEvent(ModuleLogic, event);
}

/// The address comes from outside: it may lead to the web or to the device's installer, and nowhere else.
void openInstallAddress(const std::string& address) {
    const auto url = NSURL::URLWithString(address);
    const std::string scheme = url ? NSString::lowercase(url->scheme()) : "";
    const std::string installer = NSBundle::mainBundle().objectForInfoDictionaryKey("NativeInstallScheme");
    const bool isAllowed = !scheme.empty() && (scheme == "http" || scheme == "https" || scheme == installer);
    if (!isAllowed || !UIApplication::sharedApplication().openURL(*url))
        Utils::showAlertTexts(AlertPlain, "common.tip", "store.noinstaller");
}

}  // namespace

NativeApps NativeLocalAppManager::loadLocalApp() {
    NativeApps apps;
    const std::string all = Utils::GetNativeAppPath()->str();
    for (const std::string& name :
         NSFileManager::contentsOfFolder(all).value_or(std::vector<std::string>())) {
        const JRef<NApplicationInfo*> app = getAppDataInfo(newString(name));
        if (!app) continue;
        const bool isInstalled = countsAsInstalled(*app);
        if (!isInstalled && !hasMarker(*app)) {
            NSFileManager::removeItem(all + name);
            continue;
        }
        setState(*app, isInstalled ? NativeInstalledLocally : NativeDownloaded);
        apps.push_back(app);
    }
    return apps;
}

NativeApps NativeLocalAppManager::sortWithNetApp(const ArrayList& serverApps) {
    loadLocalApp();  // stale folders go
    NativeApps apps;
    for (int i = 0; i < serverApps.length(); ++i)
        updateState(*apps.emplace_back(serverApps.at<NApplicationInfo*>(i)));
    std::ranges::stable_sort(apps, {}, [](const auto& app) { return app->appState; });
    return apps;
}

void NativeLocalAppManager::updateState(NApplicationInfo& app) {
    const JRef<NApplicationInfo*> local = getAppDataInfo(app.appId);
    if (!local) return setState(app, NativeNotDownloaded);
    // Only by the scheme that loadLocalApp goes by, which would else take the folder for a stale one.
    const bool isInstalled = countsAsInstalled(*local);
    if (isInstalled) NSFileManager::removeItem(folderOf(app.appId) + Marker);
    setState(app, isInstalled || isOnDevice(app) ? NativeInstalled : NativeDownloaded);
}

void NativeLocalAppManager::installOrDownload(const NApplicationInfo& app) {
    const std::string folder = folderOf(app.appId);
    if (folder.empty()) return;
    if (app.appState == NativeDownloaded) {
        const JRef<NApplicationInfo*> local = getAppDataInfo(app.appId);
        openInstallAddress(
            (local && !isEmpty(local->plistDownloadUrl) ? *local : app).plistDownloadUrl->str());
    } else if (app.appState == NativeNotDownloaded) {
        if (!isOnDevice(app)) createNoInstallSign(folder);
        Global::getGlobal()->setNativeDownLoadUrl(app.downloadUrl);
        sendCommand("script:srvmng.setup?id=" + app.serverAppId->str(), app);
    }
}

void NativeLocalAppManager::uninstall(const NApplicationInfo& app) {
    sendCommand("script:srvmng.remove?id=" + app.appId->str(), app);
}
