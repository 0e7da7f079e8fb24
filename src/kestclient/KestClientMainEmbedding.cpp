// What programs that embed the client ask of its main object: apps, settings, registration, downloads.
#include "conn/AppPackage.h"
#include "conn/Registration.h"
#include "conn/ServerSettings.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "kestclient/KestClientMain.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/global/Global.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "view/cache/CacheManager.h"
#include "view/download/DownLoadManager.h"
#include "view/screens/HandedDocuments.h"
#include "view/window/AppActions.h"

namespace {

/// The folder of an app, empty for an id that is no plain name.
std::string appFolder(const std::string& appId) {
    return Utils::isSingleName(appId) ? Utils::getCurrentAppPath(newString(appId)) : std::string();
}

std::string text(const JRef<String*>& value) {
    return value ? value->str() : std::string();
}

}  // namespace

void KestClientMain::openApp(const std::string& appId, const std::string& parameters) {
    Global::getGlobal()->setAnotherAppParameter(newString(parameters), true);
    postEvent(ModuleWindows, new OpenAppEvent(Utils::appIdFrom(newString(appId))));
}

bool KestClientMain::removeApp(const std::string& appId) {
    LogicManagerModule* logic = LogicManagerModule::instance();
    return logic && logic->srvManager().processRemoveScript(newString(appId)) == 1;
}

bool KestClientMain::upadateApp(const std::string& appId, int mode, const std::string& package) {
    const bool isInstalled = AppPackage{.file = package,
                                        .appId = appId,
                                        .appFolder = appFolder(appId),
                                        .workFolder = Utils::rootPath() + "/data/tmp/install_embedded",
                                        .mayBeNameless = true,
                                        .keepsOldFiles = mode != 1}
                                 .install();
    LogicManagerModule* logic = isInstalled ? LogicManagerModule::instance() : nullptr;
    if (!logic) return isInstalled;
    // As when a server's package has come: lists show it, and an open app doesn't go on with half of each.
    const JRef<String*> id = Utils::appIdFrom(newString(appId));
    Utils::refreshHomePage();
    postEvent(ModuleLogic, new ExecuteScriptEvent(newString("script:closesrv?id=" + id->str())));
    logic->srvManager().appsChanged("applicationinstalledfinished", id);
    return true;
}

std::string KestClientMain::getDifferencePath(const std::string& appId) {
    return text(Utils::getDifferencePath(newString(appId)));
}

std::string KestClientMain::getApppath(const std::string& appId) {
    return appFolder(appId);
}

bool KestClientMain::isAppExist(const std::string& appId) {
    return Utils::isSingleName(appId) && Utils::isAppExist(newString(appId));
}

std::string KestClientMain::getVersion() {
    return text(Global::getGlobal()->getVersion());
}

VantroSettingInfo KestClientMain::getSetting() {
    Global* global = Global::getGlobal();
    const JRef<OaSetInfo*> settings = global->getOaSetInfo();
    VantroSettingInfo info;
    info.ip = text(settings->ip_);
    info.port = settings->port_;
    info.sslport = settings->sslport_;
    info.cachetime = CacheManager::cacheDays();
    info.qvltoken = text(global->getDeviceToken());
    info.qvlesn = text(global->getESN());
    info.qvlimsi = text(global->getIMSI());
    info.qvlclientid = text(settings->clientid_);
    return info;
}

void KestClientMain::setSeting(const VantroSettingInfo& info) {
    Global* global = Global::getGlobal();
    const JRef<OaSetInfo*> settings = new OaSetInfo(global->getOaSetInfo());
    settings->ip_ = newString(info.ip);
    settings->port_ = info.port;
    settings->sslport_ = info.sslport;
    settings->savecacheDays_ = newString(std::to_string(info.cachetime));
    settings->clientid_ = newString(info.qvlclientid);
    ServerSettings::apply(settings);
    global->setDeviceToken(newString(info.qvltoken));
    global->setESN(newString(info.qvlesn));
    global->setIMSI(newString(info.qvlimsi));
}

VantroRegisterInfo KestClientMain::getRegister() {
    const JRef<OaSetInfo*> settings = Global::getGlobal()->getOaSetInfo();
    return {text(settings->phone_), text(settings->name_), text(settings->ec_)};
}

void KestClientMain::setRegister(const VantroRegisterInfo& registration) {
    Registration::keep(newString(registration.name), newString(registration.phone),
                       newString(registration.ec));
}

std::vector<VantroAppInfo> KestClientMain::getVantroAppInfos() {
    std::vector<VantroAppInfo> infos;
    const JRef<ArrayList*> apps = Utils::getAllAppDataInfo();
    for (int i = 0; i < apps->length(); i++) {
        const AppDataInfo& app = *apps->at<AppDataInfo*>(i);
        VantroAppInfo info;
        info.appId = text(app.appId);
        info.appName = text(app.name);
        info.description = text(app.description);
        info.localVersion = text(app.version);
        info.serverVersion = text(app.serverVersion);
        info.date = text(app.date);
        info.homepageSrc = text(app.homePage);
        info.vendorUrl = text(app.vendorUrl);
        info.vendorEmail = text(app.vendorEmail);
        info.iconMain = text(app.mainIcon);
        info.iconLogo = text(app.logo);
        info.iconSelectedLogo = text(app.selectedLogo);
        info.isLand = app.orientation != AppPortrait;
        infos.push_back(std::move(info));
    }
    return infos;
}

std::vector<VantroDownloadInfo> KestClientMain::getDownloadInfos() {
    HandedDocuments::keepChanged();
    DownLoadManager& downloads = *DownLoadManager::getInstance();
    downloads.loadData();
    std::vector<VantroDownloadInfo> infos;
    for (const ArrayList* list : {&downloads.downloading(), &downloads.downloaded()}) {
        for (int i = 0; i < list->length(); i++) {
            const DownLoadInfo& download = *list->at<DownLoadInfo*>(i);
            VantroDownloadInfo info;
            info.type = download.state;
            info.fileName = text(download.name);
            info.filePath = text(download.path);
            info.url = download.url->toString()->str();
            info.totalSize = download.totalSize;
            info.downloadedSize = download.currentSize;
            const auto changed = NSFileManager::modificationDate(info.filePath);
            if (download.state == DownloadFinished && changed)
                info.updateTime = NSDateFormatter("yyyy-MM-dd HH:mm:ss").stringFromDate(*changed);
            infos.push_back(std::move(info));
        }
    }
    return infos;
}
