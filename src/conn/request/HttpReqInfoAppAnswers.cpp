// Answers about apps: the server's list, and the packages that are installed.
#include "conn/AppPackage.h"
#include "conn/ConnectDelegate.h"
#include "conn/Faults.h"
#include "conn/Http.h"
#include "conn/RequestOwners.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/Alerts.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIDevice.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr char DemoApp[] = "edn@lumenwise";  // stands for the demo centre on the desktop

/// The client opens another app in place of its desktop.
bool isBesideStartApp(const JRef<String*>& appId) {
    const Global& global = *Global::getGlobal();
    return global.isDirectLoadApp() && !appId->equalsIgnoreCase(global.getDirectLoadAppId());
}

}  // namespace

// ---- The list

bool HttpReqInfo::processGetAppListResponse() {
    KEST_LOG(LogDebug, "Process the [GETAPPLIST] response!");
    // Servers may call the list as they like. What holds other things than apps is none.
    const JRef<DomElement*> root = DomParser::parseXmlText(responseText->toString());
    if (!root->selectChildNode("app") && !root->children.isEmpty() &&
        !root->getName()->equalsIgnoreCase("applist"))
        return false;
    ConnectDelegate::current()->processSrvMngListRsp(responseText, std::exchange(formView, nullptr));
    return true;
}

bool HttpReqInfo::processGetAppListFailure(const RequestOutcome& outcome) {
    const JRef<String*> untold = outcome.isTold ? String::nullString() : Fault(responseText->toString()).text;
    ConnectDelegate::current()->processSrvMngListFailure(std::exchange(formView, nullptr), untold);
    return false;
}

bool HttpReqInfo::processDemoCentreResponse() {
    Global& global = *Global::getGlobal();
    const bool wasDemo = global.isDemo();
    global.setIsDemo(false);
    global.setIsDirectLoadApp(false);
    global.getOaSetInfo()->ec_ = String::nullString();
    global.saveSetting();
    ConnectDelegate::current()->removeApp(newString(DemoApp));
    if (wasDemo) ConnectDelegate::current()->popTopScreen();  // once, however often the button was tapped
    return true;
}

// ---- Installing

bool HttpReqInfo::hasPackage() const {
    return requestType == RequestGetApp && saveToFile &&
           NSFileManager::fileExistsAtPath(filePath->toString()->str());
}

bool HttpReqInfo::processGetAppResponse() {
    KEST_LOG(LogDebug, "Process the [GETAPP] response!");
    if (!hasPackage()) {
        KEST_LOG(LogWarn, "Fail to download the app [%s]", cText(fileName));
        return false;
    }
    auto* caller = dynamic_cast<AppInstallCaller*>(formView.get());
    const bool isQuiet = hadCaller && !(caller && caller->isSetupAppShowProgress());
    if (isQuiet) postProgressEnded();
    if (!isQuiet) postProgressMsgToNcView(new HttpResponseProgressInfo(ProgressUnpack));
    processAppZipArchive(isQuiet);
    return true;
}

/// Unpacks on a thread of its own.
void HttpReqInfo::processAppZipArchive(bool isQuiet) {
    const std::string folder = appId->toLowerCase()->str();
    const auto package = std::make_shared<AppPackage>(AppPackage{
        .file = filePath->toString()->str(),
        .appId = appId->str(),
        .appFolder = Utils::rootPath() + (nativeUrl ? "/nativeapps/" : "/apps/") + folder,
        .workFolder = Utils::rootPath() + "/data/tmp/install_" + std::to_string(requestId),
        .onlyChanges = Global::getGlobal()->isSupportAppdiffupdate() && answerHeader("Gettype") == "1",
        .isNative = static_cast<bool>(nativeUrl),
        .isDemo = server != Global::getGlobal()->getOaSetInfo(true)});
    // Out of the way of another request for the same package.
    const std::string own = package->workFolder + ".zip";
    NSFileManager::createFolder(Utils::rootPath() + "/data/tmp");
    if (rename(package->file.c_str(), own.c_str()) == 0) package->file = own;

    const std::string data = Utils::rootPath() + "/data/db/" + folder + ".db3";
    const auto isInstalled = std::make_shared<bool>(false);
    // References are counted on the main thread: the thread only carries this one.
    std::function<void()> ended = [self = JRef<HttpReqInfo*>(this), package, isInstalled, data, isQuiet] {
        // What people have kept in an app outlives its updates, and whatever else has happened to its folder.
        // Asked only now: another install of the app may have ended meanwhile, and the app be in use.
        if (*isInstalled && !package->isNative && NSFileManager::isMissing(data))
            ConnectDelegate::current()->createSysDataBase(self->appId);
        self->installEnded(*package, *isInstalled, isQuiet);
    };
    NSThread::detachNewThread([package, isInstalled, ended = std::move(ended)]() mutable {
        *isInstalled = package->install();
        RunLoop::main().post(std::move(ended));
    });
}

void HttpReqInfo::installEnded(const AppPackage& package, bool installed, bool isQuiet) {
    ConnectDelegate& downloads = *ConnectDelegate::current();
    downloads.deleteRecord(downloads.getUUidString(getAppUrl(), "1"));
    if (!installed) {
        vantroZipArchive archive;
        foundNoRoom = archive.UnzipOpenFile(package.file) && !archive.fitsInto(Utils::rootPath());
    }
    Utils::deleteFile(package.file.c_str());
    if (!installed) KEST_LOG(LogError, "The package of the app [%s] can't be installed", cText(appId));
    if (installed && !package.isNative) {
        EventManager& events = *EventManager::getInstance();
        events.postEvent(ModuleWindows, new RefreshEvent(RefreshEvent::HomePage));
        // It says itself what comes next for its own app, and for the launcher in front that it runs in.
        const bool isOfLauncher =
            askingAppId->equals(HomeAppId) && Global::getGlobal()->getCurrentAppId()->equals(HomeAppId);
        const bool isForScript =
            formView && !backgroundDownload && (isOfLauncher || appId->equalsIgnoreCase(askingAppId));
        if (!isBesideStartApp(appId) && !isForScript)
            events.postEvent(ModuleLogic,
                             new ExecuteScriptEvent(newString("script:closesrv?id=" + appId->str())));
    }
    const bool wasAskedForQuietly = background;
    if (!package.isNative || formView) processJSAppMagerSetupCallBack(installed);
    if (installed) {
        Http& http = *Http::getInstance();
        http.awaitedApps.erase(appId->str());
        if (const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(appId)) {
            Http::AnnouncedVersion& announced = http.announcedVersions[appId->str()];
            announced.packaged = app->version->trim()->str();
            announced.since = Moment();
        }
        downloads.appInstalled(appId);  // which the demo centre has marked as its own by now
    } else {
        openWithoutUpdate(appId);
    }
    // Else the screen or the script does, unless its page has closed.
    if (!isQuiet || background != wasAskedForQuietly) showInstalled(installed, package.isNative);
}

void HttpReqInfo::showInstalled(bool installed, bool isNative) {
    const JRef<HttpResponseProgressInfo*> tip =
        new HttpResponseProgressInfo(installed ? ProgressSuccess : ProgressFailed);
    tip->text = ResMng::getResVal(!installed ? foundNoRoom ? "logic.noroom" : "logic.installfailed"
                                  : isNative ? "dialog.box.successful.download"
                                             : "dialog.box.successful.installation");
    postProgressEnded();
    tellWhereAsked([self = JRef<HttpReqInfo*>(this), tip] {
        ConnectDelegate::current()->showProgressDialog(tip, self);
    });
}

void HttpReqInfo::processJSAppMagerSetupCallBack(bool success) {
    Global& global = *Global::getGlobal();
    // A start app whose pages lie on the device counts as loading for ever; other apps don't bring it back.
    if (!isBesideStartApp(appId) && ConnectDelegate::current()->tryloadDirectLoadApp())
        global.setIsDerectAppLoding(false);
    else
        tellInstaller(success);
}

void HttpReqInfo::tellInstaller(bool success) {
    const JRef<Object*> kept = std::exchange(keptCaller, nullptr);
    const WeakRef<Object> asked = std::exchange(formView, nullptr);
    auto* caller = dynamic_cast<AppInstallCaller*>(asked.get());
    const bool isTablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    if (caller && (!backgroundDownload || isTablet))
        isHeard(caller->onSetupCallBack(success, appId), success);
}

bool HttpReqInfo::processGetAppFailure(const RequestOutcome& outcome) {
    if (outcome.how != RequestOutcome::Answered) processDownloadCache();
    tellInstaller(false);
    if (outcome.how == RequestOutcome::Dropped)
        Http::getInstance()->awaitedApps.erase(appId->str());  // or a later failure would open it
    else if (openWithoutUpdate(appId))
        return false;
    if (isByChoice || nativeUrl || background || outcome.how == RequestOutcome::Dropped) return false;
    // The question would lie over the login page to which a refusal has led, and nobody could get by.
    if (outcome.how == RequestOutcome::Answered && outcome.isTold &&
        Utils::leadsOn(Fault(responseText->toString()).code, appOfRules()))
        return false;
    // Who has gone home meanwhile needn't choose between the update and what he has left half written.
    const bool isAtHome = Global::getGlobal()->getCurrentAppId()->equals(HomeAppId);
    tellWhereAsked([self = JRef<HttpReqInfo*>(this), outcome, isAtHome,
                    packaged = Http::getInstance()->announcedVersions[appId->str()].packaged] {
        if (Http::getInstance()->announcedVersions[self->appId->str()].packaged != packaged)
            return;  // it has come since
        if (!isAtHome && self->appId->equalsIgnoreCase(Global::getGlobal()->getCurrentAppId()))
            self->askToUpdateAgain();
        else if (!outcome.isTold && !self->isAppClosed)
            self->tellUser(outcome);
    });
    return true;
}

/// The running app's update is required and has stopped half-way: try again, or leave the app?
void HttpReqInfo::askToUpdateAgain() {
    const bool alone = Global::getGlobal()->isDerectAppLoding();
    const std::string question =
        ResMng::getResVal(std::string(alone ? "common.exitappupdate" : "common.exitappupdatein"));
    const std::string reason = foundNoRoom ? ResMng::getResVal(std::string("logic.noroom")) + "\n" : "";
    Utils::showAlert(AlertAsk, ResMng::getResVal("common.ask"), newString(reason + question),
                     newString("script:doupdatenoask?id=" + std::string(cText(appId)) + "&version=0.1"),
                     nullptr, newString(alone ? "script:exit_" : "script:exitapp"));
}
