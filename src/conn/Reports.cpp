#include "conn/Reports.h"

#include "conn/ConnectDelegate.h"
#include "event/EventManager.h"
#include "os/base/Logger.h"
#include "os/global/AppDataInfo.h"
#include "os/global/Global.h"
#include "os/json/JsonObject.h"
#include "os/net/Network.h"
#include "os/utils/Apps.h"
#include "os/utils/Dates.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIDevice.h"

namespace {

enum ReportKind { CrashReport = 0, UsageReport = 1 };

void put(JsonObject& report, const char* name, const JRef<String*>& value) {
    report.put(newString(name), newString(escapeJson(cText(value))));
}

void put(JsonObject& report, const char* name, const std::string& value) {
    put(report, name, newString(value));
}

std::string megabytes(double value) {
    ByteStream text;
    return text.append(value).toString()->str();
}

bool isSecret(const std::string& key) {
    const JRef<String*> name = newString(key)->toLowerCase();
    for (const char* word : {"pass", "pwd", "token", "secret", "key"})
        if (name->indexOf(word) >= 0) return true;
    return false;
}

void putDevice(JsonObject& report) {
    const Global& global = *Global::getGlobal();
    const UIDevice& device = UIDevice::currentDevice();
    const int connection = Utils::getConnectionType();
    put(report, "esn", global.getESN());
    put(report, "imsi", global.getIMSI());
    put(report, "hsetname", DeviceRecord::current().maker);
    put(report, "hsetmodel", global.getPhoneModel());
    if (connection == ConnectionWifi) put(report, "wifimac", device.macAddress());
    put(report, "ostype", DeviceRecord::current().platform);
    put(report, "ispad", device.userInterfaceIdiom() == UIUserInterfaceIdiomPad ? "1" : "0");
    put(report, "osversion", global.getPlatFormOS());
    put(report, "networktype", std::to_string(connection));
    put(report, "availableinternalsize", megabytes(device.availableMemory()));
    put(report, "totalinternalsize", megabytes(device.totalMemory()));
    put(report, "availableexternalsize", "");
    put(report, "totalavailablesize", "");
    put(report, "isroot", device.isJailbroken() ? "1" : "0");
}

void putApp(JsonObject& report) {
    const JRef<String*> appId = Global::getGlobal()->getCurrentAppId();
    const bool isHome = appId->equals(HomeAppId);
    put(report, "applicationid", isHome ? String::nullString() : appId);
    const JRef<AppDataInfo*> app = isHome ? nullptr : Utils::getAppDataInfoByAppid(appId);
    if (!app && !isHome) return;
    put(report, "applicationname", app ? app->name : String::nullString());
    put(report, "applicationversion", app ? app->version : String::nullString());
    const std::string description = Utils::getCurrentAppPath(appId) + "/config.xml";
    put(report, "applicationconfig",
        app ? Utils::base64Encode(Utils::readTxtFile(newString(description))) : String::nullString());
}

JRef<String*> settingsToShow() {
    const PropertyList settings =
        PropertyList::readDictionary(Utils::rootPath() + "/data/sys/kestsetting.plist");
    return settings ? newString(Utils::withoutSecrets(settings).toXml()) : String::nullString();
}

void putClient(JsonObject& report) {
    Global& global = *Global::getGlobal();
    const JRef<OaSetInfo*> server = global.getOaSetInfo();
    put(report, "clientid", server->clientid_);
    put(report, "clientversion", global.getVersion());
    put(report, "clientsetting", Utils::base64Encode(settingsToShow()));
    put(report, "clientip", server->ip_);
    put(report, "feature", global.getServerFeature());
    put(report, "bcsurl", server->bcsurl_);
    put(report, "bcssslurl", server->bcssslurl_);
    put(report, "pnsurl", server->pnsurl_);
    put(report, "pnssslurl", server->pnssslurl_);
    put(report, "createtime", Utils::gettimestring());
}

}  // namespace

namespace Utils {

PropertyList withoutSecrets(const PropertyList& settings) {
    PropertyList result = PropertyList::dictionary();
    for (const auto& [key, value] : settings.entries()) {
        if (value.isDictionary()) {
            result.set(key, withoutSecrets(value));
        } else {
            result.set(key, isSecret(key) && !value.text().empty() ? PropertyList("***") : value);
        }
    }
    return result;
}

JRef<String*> getErrorlog(int kind, const JRef<String*>& crashText) {
    JsonObject report, whole;
    putDevice(report);
    putApp(report);
    putClient(report);
    if (kind == CrashReport)
        put(report, "errorlog", base64Encode(crashText ? crashText : String::nullString()));
    if (kind == CrashReport || kind == UsageReport)
        whole.put(newString(kind == CrashReport ? "apperrorlog" : "appnormallog"), report);
    return whole.toString();
}

void submitUserInfo(const WeakRef<HtmlPage>& page, const WeakRef<Object>& caller, bool isHandedOn,
                    bool background) {
    auto* event = new HttpReqEvent(newString(HomeAppId), RequestUserRegister);
    event->params->put("cmd", "USERREGISTER");
    event->urlGiven = true;
    event->givenUrl = Global::getGlobal()->getServerUrl();
    event->method = 1;
    event->useOwnServer = true;
    event->page = page;
    event->formView = caller;
    event->isHandedOn = isHandedOn;
    event->background = event->quietProgress = background;
    event->sourceModule = ModuleWindows;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

void upLoadInfo(const JRef<String*>& appId) {
    Global& global = *Global::getGlobal();
    if (!global.isUploadstatisticaldata() || isEmpty(appId)) return;
    ArrayList& reported = global.getUploadedInfos();
    for (int i = 0; i < reported.length(); ++i)
        if (reported.at<String*>(i)->equalsIgnoreCase(appId)) return;
    reported.addElement(appId);

    const JRef<OaSetInfo*> server = global.getOaSetInfo();
    if (isEmpty(server->ip_) || server->port_ < 1 || !isSingleName(appId)) return;
    const JRef<AppDataInfo*> app = getAppDataInfoByAppid(appId);
    const std::string lastStart =
        NSFileManager::documentsFolder() + "/quorvelagentdb/" + appId->str() + ".txt";
    ConnectDelegate::UsageStart start;
    start.appId = appId;
    // Settings that the client hasn't saved yet may lack the address for reports.
    start.server =
        newString(server->usessl_ || isEmpty(server->uaaurl_) ? server->ownAddress().text()
                                                              : "http://" + server->uaaurl_->str());
    start.version = app ? app->version : String::nullString();
    start.enterprise = server->ec_;
    start.lastStart = newString(std::string(NSFileManager::readFile(lastStart).view()));
    start.esn = global.getESN();
    const JRef<String*> now = ConnectDelegate::current()->startUsageAgent(start);
    if (isEmpty(now)) return;
    NSFileManager::createFolder(NSFileManager::documentsFolder() + "/quorvelagentdb");
    NSFileManager::writeFile(lastStart, now->str());
}

}  // namespace Utils
