// Answers about apps: the server's list, and the packages that are installed.
#include "conn/AppPackage.h"
#include "conn/ConnectDelegate.h"
#include "conn/RequestOwners.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/Alerts.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIDevice.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr char DemoApp[] = "edn@lumenwise";  // stands for the demo centre on the desktop

/// Apps of the demo centre are only shown there.
void markAsDemo(const JRef<String*>& appId) {
    const JRef<String*> path =
        newString(Utils::rootPath() + "/apps/" + appId->toLowerCase()->str() + "/config.xml");
    const JRef<DomElement*> root = DomParser::parseXmlFile(path);
    if (!root || !isEmpty(root->getAttribute("isdemo"))) return;
    root->setAttribute("isdemo", "true");
    root->toXmlFile(path);
}

}  // namespace

void HttpReqInfo::processGetAppListResponse() {
    KEST_LOG(LogDebug, "Process the [GETAPPLIST] response!");
    decodeResponse();
    ConnectDelegate::current()->processSrvMngListRsp(responseText, formView);
}

void HttpReqInfo::processDemoCentreResponse() {
    if (progressShown) postProgressEnded();
    Global& global = *Global::getGlobal();
    global.setIsDemo(false);
    global.setIsDirectLoadApp(false);
    global.getOaSetInfo()->ec_ = String::nullString();
    global.saveSetting();
    ConnectDelegate::current()->removeApp(newString(DemoApp));
    ConnectDelegate::current()->popTopScreen();
}

void HttpReqInfo::processGetAppResponse() {
    KEST_LOG(LogDebug, "Process the [GETAPP] response!");
    auto* caller = dynamic_cast<AppInstallCaller*>(formView.get());
    if (!hasPackage()) {
        KEST_LOG(LogWarn, "Fail to download the app [%s]", cText(fileName));
        if (caller) processJSAppMagerSetupCallBack(false);
        if (!background) Utils::showAlertTexts(AlertError, "common.tip", "logic.installfailed");
    } else if (!hadCaller || (caller && caller->isSetupAppShowProgress())) {
        postProgressMsgToNcView(
            new HttpResponseProgressInfo(ProgressUnpack));  // whose dialog installs the app
    } else {
        if (progressShown) postProgressEnded();
        if (!caller) return;  // gone
        // References are counted on the main thread: the worker gets the bare pointer.
        std::function<void()> letGo = [self = JRef<HttpReqInfo*>(this)] {};
        NSThread::detachNewThread([this, letGo = std::move(letGo)]() mutable {
            processAppZipArchive();
            RunLoop::main().post(std::move(letGo));
        });
    }
}

bool HttpReqInfo::hasPackage() const {
    return requestType == RequestGetApp && saveToFile &&
           NSFileManager::fileExistsAtPath(filePath->toString()->str());
}

bool HttpReqInfo::processAppZipArchive() {
    AppPackage package;
    RunLoop& main = RunLoop::main();
    main.callOnMainThread(
        [&] {
            Global& global = *Global::getGlobal();
            const JRef<ByteStream*> kind = responseHeaders->get("Gettype");
            const std::string folder = appId->toLowerCase()->str();
            package.file = filePath->toString()->str();
            package.appId = appId->str();
            package.isNative = static_cast<bool>(nativeUrl);
            package.appFolder = Utils::rootPath() + (package.isNative ? "/nativeapps/" : "/apps/") + folder;
            package.workFolder = Utils::rootPath() + "/data/tmp/install_" + std::to_string(requestId);
            // Out of the way of another request for the same package.
            const std::string own = package.workFolder + ".zip";
            NSFileManager::createFolder(Utils::rootPath() + "/data/tmp");
            if (rename(package.file.c_str(), own.c_str()) == 0) package.file = own;
            package.onlyChanges = global.isSupportAppdiffupdate() && kind && *kind == "1";
        },
        true);
    const bool installed = package.install();
    main.callOnMainThread([&] { installEnded(package, installed); }, true);
    return installed;
}

void HttpReqInfo::installEnded(const AppPackage& package, bool installed) {
    isInstalled = installed;
    ConnectDelegate& downloads = *ConnectDelegate::current();
    downloads.deleteRecord(downloads.getUUidString(getAppUrl(), "1"));
    Utils::deleteFile(package.file.c_str());
    if (!installed) KEST_LOG(LogError, "The package of the app [%s] can't be installed", cText(appId));
    if (installed && !package.isNative) {
        downloads.createSysDataBase(appId->toLowerCase());
        EventManager& events = *EventManager::getInstance();
        events.postEvent(ModuleWindows, new RefreshEvent(RefreshEvent::HomePage));
        if (!Global::getGlobal()->isDirectLoadApp() && !formView)
            events.postEvent(ModuleLogic, new ExecuteScriptEvent(newString("script:closesrv")));
    }
    if (installed) downloads.appInstalled(appId);
    if (!package.isNative || formView) processJSAppMagerSetupCallBack(installed);
}

void HttpReqInfo::processJSAppMagerSetupCallBack(bool success) {
    Global& global = *Global::getGlobal();
    if (success && global.getNetWorkSetingType() == NetWorkSettingDemoCentre) markAsDemo(appId);
    // A start app whose pages lie on the device counts as loading for ever; other apps don't restart it.
    const bool isOtherApp = global.isDirectLoadApp() && !appId->equalsIgnoreCase(global.getDirectLoadAppId());
    if (!isOtherApp && ConnectDelegate::current()->tryloadDirectLoadApp())
        global.setIsDerectAppLoding(false);
    else
        tellInstaller(success);
}

void HttpReqInfo::tellInstaller(bool success) {
    if (requestType != RequestGetApp) return;
    const WeakRef<Object> asked = std::exchange(formView, nullptr);
    auto* caller = dynamic_cast<AppInstallCaller*>(asked.get());
    const bool isTablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    if (caller && (!backgroundDownload || isTablet)) caller->onSetupCallBack(success, appId);
}
