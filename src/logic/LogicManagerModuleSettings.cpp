// The built-in pages for the server's settings, about the client and its help, and what the settings page
// submits.
#include "conn/Http.h"
#include "event/Alerts.h"
#include "logic/LogicManagerModule.h"
#include "os/base/DateTime.h"
#include "os/base/HashMap.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Apps.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"

namespace {

constexpr int FallbackPort = 8001;

OaSetInfo& settings() {
    return *Global::getGlobal()->getOaSetInfo();
}

std::string escaped(const JRef<String*>& text) {
    return Utils::escapexml(text)->str();
}

JRef<String*> textOf(const char* key) {
    return ResMng::getResVal(key);
}

std::string option(const std::string& value, bool isSelected, const std::string& label) {
    return "<option value=\"" + value + "\"" + (isSelected ? " selected=\"selected\" " : "") + ">" + label +
           "</option>";
}

/// The apps with which the client can start, as options of a list.
std::string startApps() {
    const Global& global = *Global::getGlobal();
    std::string options = option(HomeAppId, !global.isDirectLoadApp(), escaped(textOf("setting.base")));
    const JRef<ArrayList*> apps = Utils::getAllAppDataInfo();
    for (int i = 0; i < apps->length(); ++i) {
        const AppDataInfo& app = *apps->at<AppDataInfo*>(i);
        if (app.appId->equals(HomeAppId)) continue;
        const bool isChosen = global.isDirectLoadApp() && app.appId->equals(global.getDirectLoadAppId());
        options += option(escaped(app.appId), isChosen, escaped(app.name));
    }
    return options;
}

void showWrongValue(const char* key, const JRef<String*>& value) {
    Utils::showAlert(AlertError, textOf("common.tip"), LogicManagerModule::textAbout(key, value));
}

/// Alerts and answers false when the value is no number; points pass.
bool checkNumber(const JRef<String*>& value, bool mayBeEmpty, const char* failKey) {
    if (isEmpty(value) ? mayBeEmpty : Utils::IsNumber(value, true)) return true;
    showWrongValue(failKey, value);
    return false;
}

bool checkPort(const JRef<String*>& value, const char* failKey) {
    if (!checkNumber(value, false, failKey)) return false;
    const double port = std::atof(value->c_str());
    if (port >= 1 && port <= 65535) return true;
    showWrongValue("setting.port.range", value);
    return false;
}

void storeCacheDays(const JRef<String*>& days) {
    settings().savecacheDays_ = isEmpty(days) || !Utils::isNumber(days) ? newString("3") : days;
}

/// Stores the value and says whether it was another one.
template <class Value>
bool change(Value& stored, const Value& value) {
    if (stored == value) return false;
    stored = value;
    return true;
}

void tellSaveFailed() {
    Utils::showAlertTexts(AlertPlain, "common.tip", "logic.savefailed");
}

}  // namespace

JRef<String*> LogicManagerModule::postedValue(const ExecuteScriptEvent& event, const char* name) {
    const JRef<ByteStream*> value = event.postParam->get(name);
    return value ? value->toString() : newString("");
}

// ---- Pages

void LogicManagerModule::doSetting() {
    const OaSetInfo& now = settings();
    const char* leave = Global::getGlobal()->isDirectLoadApp() ? "script:exit" : "script:close";
    HashMap values;
    values.put("ipvalue", escaped(now.ip_).c_str());
    values.put("portvalue", std::to_string(now.port_).c_str());
    values.put("sslportvalue", std::to_string(now.sslport_).c_str());
    values.put("uHvalue", now.usessl_ ? "checked='checked'" : "checked='false'");
    values.put("savecachedays", escaped(now.savecacheDays_).c_str());
    values.put("home", escaped(now.home_).c_str());
    values.put("appsname", startApps().c_str());
    values.put("titlelefthref", leave);
    openBundlePage("setconn", values, Utils::GetRootPath());
}

void LogicManagerModule::openUserDefinedSetting(ExecuteScriptEvent& event) {
    const JRef<String*> appId = Global::getGlobal()->getDirectLoadAppId();
    const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(appId);
    if (!app || isEmpty(app->defaultPage)) return;
    const JRef<String*> page = Utils::getAppStoreFilePath(appId, app->defaultPage);
    if (Utils::isFileExist(page)) openPageText(Utils::readTxtFile(page), Utils::GetRootPath(), event.appId);
}

void LogicManagerModule::doHelp() {
    openBundlePage("help");
}

void LogicManagerModule::doAbout() {
    const Global& global = *Global::getGlobal();
    HashMap values;
    values.put("esn", escaped(global.getESN()).c_str());
    values.put("imsi", escaped(global.getIMSI()).c_str());
    values.put("version", escaped(global.getVersion()).c_str());
    values.put("resolution", escaped(global.getResolution()).c_str());
    openBundlePage("about", values);
}

// ---- Saving

void LogicManagerModule::doSaveSetting(ExecuteScriptEvent& event) {
    if (!event.postParam) return;
    const JRef<String*> ip = postedValue(event, "ip"), port = postedValue(event, "port"),
                        sslPort = postedValue(event, "sslport"), days = postedValue(event, "savecachedays");
    if (!isEmpty(ip) && !Utils::isTrueIp(ip)) return showWrongValue("setting.ip.fail", ip);
    if (!checkPort(port, "setting.port.fail") || !checkPort(sslPort, "setting.sslport.fail") ||
        !checkNumber(days, true, "setting.cacheday.fail"))
        return;

    OaSetInfo& now = settings();
    storeCacheDays(days);
    if (!now.ip_->equalsIgnoreCase(ip) || now.port_ != Utils::parseToInt(port, 0)) changeConnect();
    bool isChanged = change(now.port_, Utils::parseToInt(port, FallbackPort));
    isChanged |= change(now.sslport_, Utils::parseToInt(sslPort, 0));
    isChanged |= change(now.usessl_, !isEmpty(postedValue(event, "useHttps")));
    if (!now.ip_->equals(ip)) {
        now.ip_ = ip;
        isChanged = true;
    }
    if (event.postParam->get("applist")) now.home_ = postedValue(event, "applist");
    now.latedate_ = DateTime().toDateString();

    Global& global = *Global::getGlobal();
    if (!global.saveSetting()) return tellSaveFailed();
    if (global.isDemo()) {
        if (isChanged) Http::getInstance()->resetNetworkInfo(false);
    } else if (global.isDirectLoadApp()) {
        Utils::showAlertTexts(AlertPlain, "common.tip", "common.setsuccess",
                              [] { instance()->doLoadDirectApp(); });
        if (isChanged) Http::getInstance()->resetNetworkInfo(false);
    } else if (isChanged) {
        resetNetworkInfo(false, textOf("common.setsuccess"));
    }
}

void LogicManagerModule::saveAdvancedInfo(ExecuteScriptEvent& event) {
    if (!event.postParam) return;
    const JRef<String*> days = postedValue(event, "savecachedays");
    if (!checkNumber(days, true, "setting.cacheday.fail")) return;
    storeCacheDays(days);
    settings().latedate_ = DateTime().toDateString();
    if (!Global::getGlobal()->saveSetting()) return tellSaveFailed();
    Utils::showAlertTexts(AlertPlain, "common.tip", "common.setsuccess");
}
