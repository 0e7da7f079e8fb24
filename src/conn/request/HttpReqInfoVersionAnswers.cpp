// What the server says about newer clients and apps. The answer about the client is also the handshake with
// the server: it names the addresses and features that count from then on.
#include <utility>

#include "conn/ConnectDelegate.h"
#include "conn/DeviceActions.h"
#include "conn/Faults.h"
#include "conn/Http.h"
#include "conn/Reports.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "conn/events/ServerMsgEvent.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/PushEvent.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/Address.h"
#include "os/net/UrlUtil.h"
#include "os/utils/AppFiles.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/xml/DomParser.h"
#include "platform/device/UIDevice.h"

namespace {

JRef<String*> childText(const JRef<DomElement*>& element, const char* name) {
    const JRef<DomElement*> child = element ? element->selectChildNode(name) : nullptr;
    return child ? child->getText()->trim() : String::nullString();
}

JRef<String*> resource(const char* key) {
    return ResMng::getResVal(key);
}

/// Of the client itself, whichever app is in front: that one may belong to another server.
void sendToOwnServer(int requestType, const JRef<String*>& body = nullptr) {
    auto* event = new HttpReqEvent(newString(HomeAppId), requestType);
    event->background = true;
    event->useOwnServer = true;
    event->sourceModule = ModuleLogic;
    if (body) event->body->append(body);
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

/// Host and port of an announced address; false when it is none.
bool takeApart(const JRef<String*>& url, JRef<String*>& host, int& port, JRef<String*>& path) {
    bool isHttps;
    return Utils::parseUrl(*url->toByteStream(), host, port, isHttps, path) == 0;
}

/// What the client tells of its user is for the company's server alone, and who it is there that one says.
bool isAtDemoCentre() {
    return Global::getGlobal()->getNetWorkSetingType() == NetWorkSettingDemoCentre;
}

void uploadCrashLog() {
    const JRef<String*> path = newString(Utils::rootPath() + "/sys_crash_log.txt");
    if (isAtDemoCentre() || !Utils::isFileExist(path)) return;
    sendToOwnServer(RequestErrorLogUpload, Utils::readTxtFile(path));
}

void takePlatformServer(OaSetInfo& server, const JRef<DomElement*>& root) {
    server.serverKind_ = ServerKindAnnounced;
    server.bcsurl_ = childText(root, "bcsurl");
    server.bcssslurl_ = childText(root, "bcssslurl");
    server.pnsurl_ = childText(root, "pnsurl");
    server.pnssslurl_ = childText(root, "pnssslurl");
    server.bcshost_ = String::nullString();
    server.bcsport_ = server.bcssslport_ = -1;
    server.newPushType_ = false;

    JRef<String*> host, path;
    int port = -1;
    if (takeApart(server.bcsurl_, host, port, path)) {
        server.bcshost_ = host;
        server.bcsport_ = port;
    }
    if (takeApart(server.bcssslurl_, host, port, path)) server.bcssslport_ = port;
    const auto takePush = [&](const JRef<String*>& url, JRef<String*>& portOfScheme) {
        if (!takeApart(url, host, port, path)) return;
        portOfScheme = newString(std::to_string(port));
        // Both lie on one host; there may be one alone.
        if (std::exchange(server.newPushType_, true)) return;
        server.pushServiceHost_ = host;
        server.pushServicePath_ = path;
    };
    takePush(server.pnsurl_, server.pushServicePort_);
    takePush(server.pnssslurl_, server.pushServiceSslPort_);
}

void forgetPlatformServer(OaSetInfo& server) {
    server.serverKind_ = ServerKindPlain;
    server.bcsurl_ = server.bcssslurl_ = server.pnsurl_ = server.pnssslurl_ = server.bcshost_ =
        String::nullString();
    server.bcsport_ = server.bcssslport_ = -1;
}

/// A program that has failed may write readable XML, too. Each server names the root as it likes, and needn't
/// say more than its headers do.
bool isAnswer(const JRef<DomElement*>& root) {
    if (!root || root->getName()->equalsIgnoreCase("exception")) return false;
    const JRef<DomElement*> code = root->selectChildNode("resultcode");
    return !code || code->getText()->trim()->equals("0");
}

void takeIdentity(const JRef<DomElement*>& root) {
    const JRef<DomElement*> terminal = root->selectChildNode("terminalinfo");
    if (!terminal || isAtDemoCentre()) return;
    Global& global = *Global::getGlobal();
    const auto isNone = [](const JRef<String*>& id) { return isEmpty(id) || id->equalsIgnoreCase("null"); };
    if (const JRef<String*> esn = childText(terminal, "esn"); !isNone(esn)) global.setESN(esn);
    if (const JRef<String*> imsi = childText(terminal, "imsi"); !isNone(imsi)) global.setIMSI(imsi);
    global.savedeviceDictionary();
}

}  // namespace

// ---- The client

/// Whoever has read it, and declined a newer client, isn't asked again unless he or an app wants to know.
bool HttpReqInfo::isToBeTold(const std::string& text) const {
    const bool isNew = Http::getInstance()->toldOfClient.insert(text).second;
    return isNew || !background || !isEmpty(pageUrl);
}

void HttpReqInfo::parseQuerylatestClientRsp(const JRef<String*>& text) {
    Global& global = *Global::getGlobal();
    const JRef<DomElement*> root = DomParser::parseXmlText(text);
    OaSetInfo& server = *global.getOaSetInfo();
    if (root->selectChildNode("clientdownloadurl"))
        global.setClientDownLoadUrl(childText(root, "clientdownloadurl"));
    if (!isEmpty(childText(root, "bcsurl"))) {
        takePlatformServer(server, root);
        EventManager::getInstance()->postEvent(ModulePush, new PushEvent(PushGetParams));
        uploadCrashLog();
        Http::getInstance()->reset();
    } else {
        forgetPlatformServer(server);
        if (answerHeader("Interfaceversion") == "4.0.0") {
            server.serverKind_ = ServerKindVersion4;
            server.newPushType_ = true;
            EventManager::getInstance()->postEvent(ModulePush, new PushEvent(PushGetParams));
        }
    }
    if (const JRef<ByteStream*> features = responseHeaders->get("Accept-Feature")) {
        global.setServerFeature(features);
        // A start app has opened before the server could say that it takes reports of its use.
        if (global.isDirectLoadApp()) Utils::upLoadInfo(global.getDirectLoadAppId());
    }
    if (const JRef<String*> message = childText(root, "serveralertmsg");
        !isEmpty(message) && isToBeTold(message->str()))
        Utils::showAlert(AlertAlarm, resource("common.notify"), message);
    if (answerHeader("Logupload") == "1" && !isAtDemoCentre())
        sendToOwnServer(RequestNormalLogUpload, Utils::getErrorlog(1, String::nullString()));
    sendToOwnServer(RequestStartupImages);
}

bool HttpReqInfo::processClientUpdateRsp() {
    KEST_LOG(LogDebug, "Process the [ClientUpdate] response!");
    const bool versionOnly = backgroundDownload;
    const auto tellNoUpdate = [this] {
        if (!background) Utils::showToast(resource("common.noupdate"), 2);
        return true;
    };
    const JRef<String*> text = responseText->toString()->trim();
    const JRef<DomElement*> root = DomParser::parseXmlText(text);
    if (!isAnswer(root)) {
        if (!background && !isEmpty(text)) return false;  // who has asked hears that it has failed
        // Nobody has said where pages and messages come from: what is known of that stays.
        Http::getInstance()->askServerLater();
        return versionOnly || tellNoUpdate();
    }
    Http::getInstance()->serverHasAnswered();
    parseQuerylatestClientRsp(text);

    if (!root->selectChildNode("msg")) return tellNoUpdate();
    JRef<String*> running = Global::getGlobal()->getVersion();
    JRef<String*> newest = childText(root, "latestversion");
    if (newest->equals("null")) newest = running;
    takeIdentity(root);
    if (UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad) {
        ConnectDelegate::current()->processUpgradeResponse(newest, running);
        if (versionOnly) return true;
    }
    const JRef<String*> summary = childText(root, "msg");
    if (summary->equals("null") && !background && !versionOnly) return tellNoUpdate();

    if (Utils::compareVersion(running, newest) >= 0) return tellNoUpdate();
    std::string prompt = ResMng::labelled("common.edition", newest->str()) + "\r\n";
    if (!summary->equals("null")) prompt += ResMng::labelled("common.summary", summary->str()) + "\r\n";
    const bool isForced = childText(root, "force")->equals("1");
    if (!isForced) prompt += resource("common.isupgrad")->str();
    if (!isForced && !isToBeTold(prompt)) return true;
    Utils::showAlert(isForced ? AlertPlain : AlertAsk, resource("common.upgradetip"), newString(prompt),
                     newString("script:getclientpackge?url=" + childText(root, "url")->str()));
    return true;
}

/// A server that can't say who it is yet, or not to this user, is asked again.
bool HttpReqInfo::processLatestClientFailure(const RequestOutcome& outcome) {
    // Only a silent one is asked with each request.
    const bool isRefused = outcome.how == RequestOutcome::Answered && outcome.isTold;
    if (!isRefused) Global::getGlobal()->setIsFirstNetRequest(true);
    Http::getInstance()->askServerLater();
    return false;
}

/// The description of the new client names the address at which it is installed.
bool HttpReqInfo::processGetUpgradeClientResponse() {
    KEST_LOG(LogDebug, "Process the [GetUpgradeClient] response!");
    const JRef<String*> file = filePath->toString();
    const std::string text = isEmpty(file) ? std::string() : Utils::readTxtFile(file)->str();
    // By its tags alone: the rest needn't be XML.
    static constexpr std::string_view opening = "<upgradeUrl>", closing = "</upgradeUrl>";
    const size_t start = text.find(opening), end = text.find(closing);
    std::string address;
    if (start < end && end != std::string::npos)
        if (const JRef<DomElement*> url =
                DomParser::parseXmlText(newString(text.substr(start, end + closing.size() - start))))
            address = url->getText()->trim()->str();
    const bool isAddress = webAddress(address).has_value();
    if (isAddress) Utils::browser(newString(address));
    if (!isEmpty(file)) Utils::deleteFile(file->c_str());
    return isAddress;
}

// ---- Apps

/// The server can't be asked. An app that runs alone goes on when it can do without.
static void tellNoConnection() {
    Global& global = *Global::getGlobal();
    const char* action = "script:gosetting";
    if (global.isDirectLoadApp()) {
        const JRef<String*> appId = global.getDirectLoadAppId();
        const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(appId);
        JRef<String*> page;
        if (app && UrlUtil::parseUrl(app->homePage, page) == LinkLocal &&
            !isEmpty(Utils::readTxtFile(Utils::withoutQuery(app->homePage))))
            return;
        if (app && !isEmpty(app->defaultPage) &&
            Utils::isFileExist(Utils::withoutQuery(Utils::getAppStoreFilePath(appId, app->defaultPage))))
            action = "script:gouserdefinesetting";
        else if (isEmpty(global.getOaSetInfo()->ip_))
            return;
    }
    // Who is at work already isn't led away from there.
    const bool hasPage = bool(ConnectDelegate::current()->activePage());
    Utils::showAlert(AlertError, resource("common.tip"), resource("common.connectfail"),
                     hasPage ? nullptr : newString(action));
}

/// The app is new enough, as far as anybody knows.
void HttpReqInfo::openQueriedApp() {
    Global::getGlobal()->setIsDerectAppLoding(false);
    if (!nextEvent) return;
    nextEvent->sourceModule = ModuleWindows;
    EventManager::getInstance()->postEvent(extraFlag ? ModuleConnect : ModuleWindows, nextEvent.release());
}

bool HttpReqInfo::openWithoutUpdate(const JRef<String*>& appId) {
    const auto query = Http::getInstance()->awaitedApps.extract(appId->str());
    if (query) query.mapped()->openQueriedApp();
    return bool(query);
}

bool HttpReqInfo::processQueryLatestAppFailure(const RequestOutcome& outcome) {
    const bool isRefused = outcome.how == RequestOutcome::Answered && outcome.isTold;
    // What is installed needs no server to open.
    if (nextEvent && !isRefused && outcome.how != RequestOutcome::Interrupted &&
        Utils::getAppDataInfoByAppid(appId)) {
        openQueriedApp();
        return true;
    }
    // Silence is told as that of any other request, but an app that runs alone may need the settings.
    if (outcome.isTold) return true;
    if (outcome.how != RequestOutcome::Answered && !Global::getGlobal()->isDirectLoadApp()) return false;
    tellWhereAsked(tellNoConnection);
    return true;
}

bool HttpReqInfo::processQueryLatestAppResponse() {
    KEST_LOG(LogDebug, "Process the [QUERYLATESTAPP] response!");
    if (isAppClosed && !nextEvent) return true;  // it needs no update
    const JRef<DomElement*> root = DomParser::parseXmlText(responseText->toString());
    const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(appId);
    if (!app) return true;
    JRef<String*> latest = childText(root, "latestversion"), installed = app->version->trim();
    Http::AnnouncedVersion& announced = Http::getInstance()->announcedVersions[appId->str()];
    if (announced.version != latest->str()) announced = {latest->str(), {}};
    const int policy = childText(root, "updatepolicy")->parseToInt(-1);
    announced.isOptional = policy == 3;
    announced.askingPage = pageUrl;
    announced.askingAppId = askingAppId;
    announced.askedOver = askedOver;
    const bool isNewer = Utils::compareVersion(latest, installed) > 0;
    // It would bring the same one once more.
    constexpr double Day = 86400;  // seconds
    const bool isInVain = isNewer && announced.packaged == installed->str() && announced.since.ago() < Day;
    if (isInVain)
        KEST_LOG(LogWarn, "The server announces %s %s, but its package says %s", appId->c_str(),
                 latest->c_str(), installed->c_str());
    if (!isNewer || isInVain) {
        openQueriedApp();
        return true;
    }

    const auto update = [self = JRef<HttpReqInfo*>(this), policy, latest, message = childText(root, "msg")] {
        self->offerUpdate(policy, latest, isEmpty(message) ? resource("common.newinfotip") : message);
    };
    // What asks nothing disturbs nobody in another app.
    policy == 2 ? update() : tellWhereAsked(update);
    return true;
}

void HttpReqInfo::offerUpdate(int policy, const JRef<String*>& version, const JRef<String*>& message) {
    const JRef<String*> command =
        newString("script:doupdatenoask?id=" + appId->str() + "&version=" + version->str());
    EventManager& events = *EventManager::getInstance();
    if (nextEvent) Http::getInstance()->awaitedApps[appId->str()] = this;
    if (policy == 2)
        events.postEvent(ModuleLogic, new ExecuteScriptEvent(command, appId));
    else if (policy == 3 && nextEvent)
        Utils::showAlert(AlertAsk, resource("common.ask"), message, command, nullptr, nullptr,
                         [command, id = appId](bool isOk) {
                             if (!isOk) return void(openWithoutUpdate(id));
                             EventManager::postEvent(ModuleLogic, new ExecuteScriptEvent(command, id));
                         });
    else if (policy == 3)
        events.postEvent(ModuleWindows,
                         new ServerMsgEvent(AlertAsk, resource("common.ask"), message, command));
    else
        events.postEvent(ModuleWindows,
                         new ServerMsgEvent(AlertPlain, resource("common.tip"), message, command));
}

bool HttpReqInfo::deleteCrashLog() {
    Utils::deleteFile((Utils::rootPath() + "/sys_crash_log.txt").c_str());
    return true;
}
