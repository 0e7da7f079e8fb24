#include "logic/LogicManagerModule.h"

#include <algorithm>

#include "conn/DeviceActions.h"
#include "conn/events/ConnentURLEvent.h"
#include "conn/events/DownloadEvent.h"
#include "conn/events/HttpRspEvent.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/EventTypeId.h"
#include "event/HttpReqEvent.h"
#include "event/OpenPageEvent.h"
#include "event/SmartReqEvent.h"
#include "event/UnderWay.h"
#include "html/HtmlPage.h"
#include "logic/CommandTable.h"
#include "logic/SrvManager.h"
#include "os/base/HashMap.h"
#include "os/base/Logger.h"
#include "os/files/FileInformation.h"
#include "os/global/AppDataInfo.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/device/UIApplication.h"
#include "platform/media/PictureFile.h"

LogicManagerModule* LogicManagerModule::instance() {
    return static_cast<LogicManagerModule*>(EventManager::getInstance()->getModule(ModuleLogic));
}

LogicManagerModule::LogicManagerModule() : srvManager_(new SrvManager()) {}
LogicManagerModule::~LogicManagerModule() = default;

int LogicManagerModule::handleEvent(EventObj& event) {
    switch (event.typeId) {
        case EventInit:
            UIApplication::sharedApplication().setIdleTimerDisabled(false);
            break;
        case EventExecuteScript:
            processExecuteScriptEvent(static_cast<ExecuteScriptEvent&>(event));
            break;
        case DownloadEvent::Type:
            processDownloadEvent(static_cast<DownloadEvent&>(event));
            break;
        case EventHttpRsp:
            handleHttpRspEvent(static_cast<HttpRspEvent&>(event));
            break;
        case EventSmartReq:
            processSmartReq(static_cast<SmartReqEvent&>(event));
            break;
        default:
            break;
    }
    return 0;
}

void LogicManagerModule::processExecuteScriptEvent(ExecuteScriptEvent& event) {
    const JRef<String*> lower = event.command->toLowerCase();
    if (!lower->startsWith("script:")) {
        if (lower->startsWith("tel"))
            doMakeCall(event);
        else if (lower->startsWith("sendsms"))
            doSms(event);
        else if (lower->startsWith("browser"))
            doBrowser(event);
        else if (lower->startsWith("open"))
            doOpen(event);
        else
            KEST_LOG(LogWarn, "\"%s\" is no command",
                     lower->str().substr(0, lower->str().find_first_of("?(")).c_str());
        return;
    }
    if (lower->startsWith("script:popmenu(")) {
        popMenu(lower);
        return;
    }
    JRef<String*> text = event.command->substring(7);
    if (const Command* command = Command::find(*text)) {
        // The name alone: arguments hold addresses and values that don't belong into the log.
        KEST_LOG(LogDebug, "param=====%s", command->name);
        command->run(*this, event, text);
    } else {
        const std::string name = text->str().substr(0, text->str().find_first_of("?=( "));
        KEST_LOG(LogWarn, "There is no command \"script:%s\"", name.c_str());
    }
}

void LogicManagerModule::handleHttpRspEvent(HttpRspEvent& event) {
    if (event.status != 200 || event.filePath->getLength() == 0 || !Utils::isSingleName(event.tagText))
        return;
    // A fault, a login page or half a picture would stay in its place, and be seen at each start.
    const NSData picture = NSFileManager::readFile(event.filePath->toString()->str());
    if (!PictureFile::isPicture(picture) || !PictureFile::isWhole(picture)) return;
    const std::string target = "sys:data/startupimg/" + event.tagText->str() + ".png";
    Utils::createFolder("./data/startupimg");
    FileInformation file(event.filePath->toString(), false);
    file.moveTo(Utils::getAbsolutionPath(target.c_str(), nullptr));
}

void LogicManagerModule::processSmartReq(SmartReqEvent& event) {
    // The server's side of a page answers at the page's address. What it has answered with names there what
    // it was asked for.
    const std::string page = event.params->get("pageid")->toString()->str();
    std::string address = page.substr(0, std::min(page.find("?ctrlid="), page.find("&ctrlid=")));
    const JRef<String*> location = Utils::getPageLocation(newString(address));
    for (const char* name : {"ctrlid", "ctrlname", "actionid", "script"})
        address +=
            (address.find('?') == std::string::npos ? "?" : "&") + std::string(name) + "=" +
            NSString::addPercentEscapes(event.params->get(name)->toString()->str(), NSString::Utf8, "&=+#?");
    const JRef<String*> asking = event.page ? event.page->uniqueId : newString("");
    const std::string what = asking->str() + "\n" + address;
    if (UnderWay::contains(what)) return;  // a second tap: nothing is to be seen of the first

    auto* request = new HttpReqEvent(event.appId, RequestUrl);
    request->background = true;
    request->underWay = std::make_shared<UnderWay>(what);
    request->params = event.params;
    request->page = event.page;
    request->pageUrl = asking;
    request->pageLocation = location;
    if (page.find("://") != std::string::npos) request->params->put("url", address.c_str());
    aSend(ModuleConnect, request);
}

JRef<AppDataInfo*> LogicManagerModule::getAppInfo(const JRef<String*>& appId) const {
    return srvManager_->comparedApp(appId);
}

void LogicManagerModule::askAboutApp(const JRef<String*>& command, const char* messageKey,
                                     const std::function<void(const JRef<String*>&)>& agreed) {
    // The buttons of an app entry's page name the version too.
    const std::string named = Utils::getAppIdFromScriptParam(command)->str();
    const JRef<String*> appId = Utils::appIdFrom(newString(named.substr(0, named.find("&version="))));
    if (!Utils::isSingleName(appId)) return;
    // An installed app keeps its name, also where the server now calls it by another language's.
    const JRef<AppDataInfo*> offered = srvManager_->serverApp(appId),
                             installed = Utils::getAppDataInfoByAppid(appId),
                             app = installed ? installed : offered;
    const JRef<String*> name = app && !isEmpty(app->name) ? app->name : appId;
    Utils::ask(ResMng::textAbout(messageKey, name), [appId, agreed] { agreed(appId); });
}

void LogicManagerModule::askToSetUp(const JRef<String*>& command, const char* messageKey) {
    askAboutApp(command, messageKey,
                [this](const JRef<String*>& appId) { srvManager_->processSetupScript(appId, {}, false); });
}

void LogicManagerModule::doRemoveImmediate(const JRef<String*>& appId,
                                           const WeakRef<Object>& callbackRecord) {
    auto* caller = dynamic_cast<AppListCaller*>(callbackRecord.get());
    if (!caller) return;
    // Of an app that isn't there the user has nothing to hear.
    if (caller->isRemoveAppShowProgress() && Utils::getAppDataInfoByAppid(appId))
        srvManager_->removeBehindDialog(appId, callbackRecord);
    else
        srvManager_->processRemoveScript(appId, callbackRecord);
}

// ---- Pages

void LogicManagerModule::openPageText(const JRef<String*>& markup, const JRef<String*>& basePath,
                                      const JRef<String*>& appId) {
    auto* event = new OpenPageEvent();
    event->isNewPage = true;
    event->content = markup;
    event->basePath = basePath;
    event->appId = appId ? appId : Global::getGlobal()->getCurrentAppId();
    aSend(ModuleWindows, event);
}

void LogicManagerModule::openBundlePage(const char* name, const HashMap& values,
                                        const JRef<String*>& basePath) {
    const JRef<String*> page = Utils::processHtmlFile(ResMng::getXmlVal(name, "xhtml"), values);
    if (isEmpty(page))
        Utils::showAlertTexts(AlertError, "common.tip", "http.readurlfail");
    else
        openPageText(page, basePath);
}
