#include "logic/SrvManager.h"

#include "conn/Faults.h"
#include "conn/Http.h"
#include "conn/RequestOwners.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/Alerts.h"
#include "event/HttpReqEvent.h"
#include "logic/LogicManagerModule.h"
#include "os/global/AppState.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "os/global/ResMng.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/xml/DomParser.h"
#include "platform/device/UIDevice.h"
#include "platform/loop/NSNotificationCenter.h"

namespace {

/// The first app of that id in any case, or none.
AppDataInfo* find(const ArrayList& apps, const JRef<String*>& appId) {
    for (int i = 0; i < apps.length(); ++i)
        if (apps.at<AppDataInfo*>(i)->appId->equalsIgnoreCase(appId)) return apps.at<AppDataInfo*>(i);
    return nullptr;
}

/// Two apps of one id can't be there at once, and a package is asked from the server of the one that is. The
/// key of the text that says so, when that isn't the server in force; else null.
const char* otherOwner(const JRef<String*>& appId) {
    const bool isInDemoCentre = Global::getGlobal()->getNetWorkSetingType() == NetWorkSettingDemoCentre;
    const std::optional<bool> isDemo = Utils::isDemoApp(appId);
    if (!isDemo || *isDemo == isInDemoCentre) return nullptr;
    return *isDemo ? "logic.isdemoapp" : "logic.isownapp";
}

}  // namespace

JRef<ArrayList*> SrvManager::installedApps() {
    const JRef<ArrayList*> apps = new ArrayList(), all = Utils::getAllAppDataInfo();
    for (int i = 0; i < all->length(); ++i)
        if (!all->at<AppDataInfo*>(i)->appId->equals(HomeAppId)) apps->addElement(all->elementAt(i));
    return apps;
}

// ---- The server's list

void SrvManager::processSrvMngList(ExecuteScriptEvent& event) {
    if (event.callbackRecord.isGone()) return;
    auto* request = new HttpReqEvent(newString(HomeAppId), RequestGetAppList);
    if (auto* caller = dynamic_cast<AppListCaller*>(event.callbackRecord.get())) {
        request->formView = event.callbackRecord;
        request->keptCaller = event.keptCaller;
        request->background = !caller->isGetAppsShowProgress();
    } else if (Global::getGlobal()->isInNativeView()) {
        // A phone's list screen tells itself that it waits.
        request->background = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPhone;
    } else {
        // What is installed can be seen, and removed, without a server.
        updateLocalServiceList();
        updateSrvManagerPage(true);
    }
    LogicManagerModule::instance()->aSend(ModuleConnect, request);
}

void SrvManager::processSrvMngListRsp(const JRef<ByteStream*>& reply, const WeakRef<Object>& caller) {
    serverApps.clear();
    listedFor_ = Origin::inForce();
    parseServiceAppToList(reply);
    updateLocalServiceList();
    updateSrvManagerPage(false);
    NSNotificationCenter::defaultCenter().postNotificationName("applisthasbeencompared");
    if (auto* waiting = dynamic_cast<AppListCaller*>(caller.get()))
        waiting->onGetAppsCallBack(true, localApps);
}

void SrvManager::processSrvMngListFailure(const WeakRef<Object>& caller, const JRef<String*>& reason) {
    if (auto* waiting = dynamic_cast<AppListCaller*>(caller.get())) waiting->onGetAppsFailure(reason);
}

void SrvManager::parseServiceAppToList(const JRef<ByteStream*>& reply) {
    const JRef<String*> text = reply->toString();
    if (const Fault fault(text); fault.found)
        return Utils::showHtmlFault(fault.code, fault.text, Global::getGlobal()->getCurrentAppId());
    const JRef<DomElement*> root = DomParser::parseXmlText(text);
    if (!root) return;
    const JRef<ArrayList*> elements = root->selectChildNodes("app");
    for (int i = 0; i < elements->length(); ++i) {
        const JRef<DomElement*> element = elements->at<DomElement*>(i);
        const JRef<AppDataInfo*> app = Utils::getAppDataInfo(element);
        // The id becomes the name of a folder.
        if (!Utils::isSingleName(app->appId)) continue;
        app->serverVersion = app->version;
        app->version = newString("");
        app->sizeText = element->getAttribute("size");
        serverApps.addElement(app);
    }
}

bool SrvManager::hasServerList() const {
    return listedFor_ == Origin::inForce();
}

void SrvManager::updateLocalServiceList() {
    // What another server offers can't be had any more, nor what it offers another user.
    if (!hasServerList()) {
        serverApps.clear();
        listedFor_.clear();  // also for when the user comes back to it
    }
    localApps = installedApps();
    CheckServicesInfo();
}

void SrvManager::appsChanged(const char* notice, const JRef<String*>& appId) {
    updateLocalServiceList();
    upDateAppList();
    NSNotificationCenter::defaultCenter().postNotificationName(
        notice, PropertyList::dictionary({{"appid", appId->str()}}));
}

/// comparedApps holds the apps in need of an update, those that aren't installed, those newer than the
/// server's, the current ones, and those that the server doesn't know.
void SrvManager::CheckServicesInfo() {
    ArrayList groups[5];
    const auto join = [&groups](AppDataInfo* app, AppListStatus status) {
        AppState::set(*app, status);
        groups[status - AppNeedsUpdate].addElement(app);
    };
    for (int i = 0; i < serverApps.length(); ++i) {
        const JRef<AppDataInfo*> offered = serverApps.at<AppDataInfo*>(i);
        AppDataInfo* local = find(*localApps, offered->appId);
        if (!local) {
            join(offered.get(), AppNotInstalled);
            localApps->insert(offered, 0);
            continue;
        }
        if (isEmpty(local->version)) continue;  // nothing to compare
        local->serverVersion = offered->serverVersion;
        local->sizeText = offered->sizeText;
        const int newer = Utils::compareVersion(offered->serverVersion, local->version);
        join(local, newer > 0 ? AppNeedsUpdate : newer < 0 ? AppNewerThanServer : AppCurrent);
    }
    for (int i = 0; i < localApps->length(); ++i) {
        AppDataInfo* app = localApps->at<AppDataInfo*>(i);
        if (find(serverApps, app->appId)) continue;
        app->serverVersion = newString("");
        join(app, AppOnlyLocal);
    }
    comparedApps = new ArrayList();
    for (const ArrayList& group : groups) comparedApps->addElements(group);
}

JRef<AppDataInfo*> SrvManager::serverApp(const JRef<String*>& appId) const {
    return find(serverApps, appId);
}

JRef<AppDataInfo*> SrvManager::comparedApp(const JRef<String*>& appId) const {
    const JRef<AppDataInfo*> offered = serverApp(appId);
    AppDataInfo* const compared = offered ? find(*comparedApps, appId) : nullptr;
    return compared ? JRef<AppDataInfo*>(compared) : offered;
}

// ---- Installing

void SrvManager::processSetupScript(const JRef<String*>& id, const WeakRef<Object>& caller,
                                    bool backgroundDownload, const JRef<Object*>& keptCaller,
                                    const JRef<String*>& askingPage) {
    const JRef<String*> appId = Utils::appIdFrom(id);
    auto* waiting = dynamic_cast<AppInstallCaller*>(caller.get());
    if (const char* const owner = otherOwner(appId)) {
        const JRef<AppDataInfo*> app = serverApp(appId);
        Utils::showAlert(AlertError, ResMng::getResVal("common.tip"),
                         ResMng::textAbout(owner, app && !isEmpty(app->name) ? app->name : appId));
        if (waiting) waiting->onSetupCallBack(false, appId);
        return;
    }
    if (!Utils::isSingleName(appId) || caller.isGone() || (!caller && packageUnderWay(appId))) return;
    HttpReqEvent* request = packageRequest(appId);
    request->backgroundDownload = backgroundDownload;
    request->formView = caller;
    request->keptCaller = keptCaller;
    request->isByChoice = true;
    if (askingPage) request->pageUrl = askingPage;
    if (waiting && !backgroundDownload && !waiting->isSetupAppShowProgress()) {
        request->background = true;
        request->showProgress = false;
    }
    LogicManagerModule::instance()->aSend(ModuleConnect, request);
}

void SrvManager::updateApp(const JRef<String*>& id) {
    const JRef<String*> appId = Utils::appIdFrom(id);
    if (!Utils::isSingleName(appId) || packageUnderWay(appId)) return;
    const Http::AnnouncedVersion& announced = Http::getInstance()->announcedVersions[appId->str()];
    HttpReqEvent* request = packageRequest(appId);
    request->isByChoice = announced.isOptional;
    // The update of an app is its own, whoever has asked for the version.
    request->askingAppId = announced.askingAppId;
    request->pageUrl = isEmpty(announced.askingPage) ? appId : announced.askingPage;
    request->askedOver = announced.askedOver;
    LogicManagerModule::instance()->aSend(ModuleConnect, request);
}

JRef<HttpReqInfo*> SrvManager::packageUnderWay(const JRef<String*>& appId) {
    return Http::getInstance()->findRequest([&appId](const HttpReqInfo& request) {
        return request.requestType == RequestGetApp && appId->equalsIgnoreCase(request.appId);
    });
}

HttpReqEvent* SrvManager::packageRequest(const JRef<String*>& appId) const {
    auto* request = new HttpReqEvent(appId, RequestGetApp);
    if (const JRef<AppDataInfo*> app = serverApp(appId)) request->tagText = app->serverVersion;
    if (isIncrementUpdate(appId)) request->getType = newString("1");
    return request;
}

bool SrvManager::isIncrementUpdate(const JRef<String*>& appId) const {
    if (!serverApp(appId)) return false;
    const AppDataInfo* app = find(*comparedApps, appId);
    return app && app->status != AppNotInstalled && !isEmpty(Utils::getDifferencePath(appId));
}
