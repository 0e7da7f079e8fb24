// The bridge's share in the server's settings, the user's registration and the client's own version.
#include "Classes/bridge/Bridge.h"
#include "conn/Http.h"
#include "conn/Registration.h"
#include "conn/Reports.h"
#include "event/Alerts.h"
#include "event/PushEvent.h"
#include "logic/LogicManagerModule.h"
#include "os/base/DateTime.h"
#include "os/global/Global.h"
#include "os/utils/Text.h"
#include "platform/device/NSBundle.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr int HighestPort = 65535;

bool isDigits(const std::string& text) {
    return text.find_first_not_of("0123456789") == std::string::npos;
}

/// 0 for what is no port.
int portOf(const std::string& text) {
    const int port = isDigits(text) && text.size() <= 5 ? std::atoi(text.c_str()) : 0;
    return port <= HighestPort ? port : 0;
}

/// What is wrong with the first value that is, or nothing.
std::string findFault(const ServerSettings& typed) {
    const auto about = [](const char* key, const std::string& value) {
        return LogicManagerModule::textAbout(key, newString(value))->str();
    };
    if (typed.address.empty() || !Utils::isTrueIp(newString(typed.address)))
        return about("setting.ip.fail", typed.address);
    const auto aboutPort = [&](const char* key, const std::string& value) {
        return about(!value.empty() && isDigits(value) ? "setting.port.range" : key, value);
    };
    if (portOf(typed.port) == 0) return aboutPort("setting.port.fail", typed.port);
    if (typed.sslPort.empty() ? typed.usesSsl : portOf(typed.sslPort) == 0)
        return aboutPort("setting.sslport.fail", typed.sslPort);
    return isDigits(typed.cacheDays) ? "" : about("setting.cacheday.fail", typed.cacheDays);
}

/// Writes the settings file with these entries; when that fails nothing has changed.
bool store(const Bridge::Values& values) {
    Global& global = *Global::getGlobal();
    const PropertyList before = global.getKESTDictionary();
    for (const auto& [key, value] : values) global.getKESTDictionary().set(key, value);
    if (global.saveKESTDictionary()) return true;
    global.getKESTDictionary() = before;
    return false;
}

bool areAppsOpen() {
    return !WinManagerModule::instance()->getWindows().isEmpty();
}

}  // namespace

// ---- The server

void Bridge::processSettingInfoRequest() {
    const OaSetInfo& now = *Global::getGlobal()->getOaSetInfo();
    if (!settingManagementBridgeDelegate) return;
    settingManagementBridgeDelegate->processSettingInfoDictionary({now.ip_->str(), std::to_string(now.port_),
                                                                   std::to_string(now.sslport_),
                                                                   now.savecacheDays_->str(), now.usessl_});
}

bool Bridge::processSaveSettingInfo(const ServerSettings& typed, std::string& error) {
    error = findFault(typed);
    if (error.empty() && !store({{"Http ip", typed.address},
                                 {"Http port", typed.port},
                                 {"Http sslport", typed.sslPort},
                                 {"savecacheDays", typed.cacheDays},
                                 {"Http usessl", Utils::boolToNSString(typed.usesSsl)}}))
        error = NSLocalizedString("logic.savefailed");
    if (!error.empty()) return false;

    Global& global = *Global::getGlobal();
    OaSetInfo& now = *global.getOaSetInfo();
    const bool isOtherServer = now.ip_->str() != typed.address || now.port_ != portOf(typed.port);
    const bool isChanged =
        isOtherServer || now.sslport_ != portOf(typed.sslPort) || now.usessl_ != typed.usesSsl;
    if (isOtherServer) LogicManagerModule::changeConnect();
    now.ip_ = newString(typed.address);
    now.port_ = portOf(typed.port);
    now.sslport_ = portOf(typed.sslPort);
    now.usessl_ = typed.usesSsl;
    now.savecacheDays_ = newString(typed.cacheDays);
    now.latedate_ = DateTime().toDateString();

    if (global.isDirectLoadApp()) {
        Utils::showAlertTexts(AlertPlain, "common.tip", "common.setsuccess",
                              [] { LogicManagerModule::instance()->doLoadDirectApp(); });
    } else if (isChanged) {
        if (areAppsOpen())
            Utils::showAlertTexts(AlertPlain, "common.tip", "common.setsuccess_rebootapp",
                                  [] { LogicManagerModule::instance()->doExitAllApp(); });
        now.newPushType_ = false;
        LogicManagerModule::instance()->aSend(ModulePush, new PushEvent(PushServerChanged));
    }
    if (isChanged) Http::getInstance()->resetNetworkInfo(false);
    return true;
}

void Bridge::processClearCacheData() {
    LogicManagerModule::instance()->doClearAllCache();
}

// ---- The user

void Bridge::processRegisterInfoRequest() {
    Global::getGlobal()->loadSetting();
    const OaSetInfo& now = *Global::getGlobal()->getOaSetInfo();
    if (registerManagementBridgeDelegate)
        registerManagementBridgeDelegate->processRegisterInfoDictionary(
            {now.phone_->str(), now.name_->str(), now.ec_->str()});
}

bool Bridge::processSaveRegisterInfo(const UserDetails& typed) {
    const JRef<String*> phone = newString(typed.phone), name = newString(typed.name),
                        code = newString(typed.enterpriseCode);
    const char* fault = Registration::phoneFault(phone);
    if (!fault) fault = Registration::nameFault(name);
    if (!fault) fault = Registration::enterpriseCodeFault(code);
    if (!fault && !store({{"name", typed.name}, {"phone", typed.phone}, {"ec", typed.enterpriseCode}}))
        fault = "logic.savefailed";
    if (fault) {
        showProcessDialog(Dialog::Text, NSLocalizedString(fault));
        return false;
    }

    Global& global = *Global::getGlobal();
    OaSetInfo& now = *global.getOaSetInfo();
    const bool isOtherUser = !now.phone_->equalsIgnoreCase(phone) || !now.name_->equalsIgnoreCase(name) ||
                             !now.ec_->equalsIgnoreCase(code);
    now.phone_ = phone;
    now.name_ = name;
    now.ec_ = code;
    if (isOtherUser) Utils::submitUserInfo();
    if (isOtherUser && areAppsOpen()) {
        Utils::showAlertTexts(AlertPlain, "common.tip", "common.regeditsetsuccess_rebootapp",
                              [] { LogicManagerModule::instance()->doExitAllApp(); });
        Http::getInstance()->resetNetworkInfo(false);
        global.setIsFirstNetRequest(false);
    }
    showProcessDialog(Dialog::Success, NSLocalizedString("manage.saved"));
    return true;
}

// ---- The client

DeviceInformation Bridge::processRequestAboutModelData() const {
    const Global& global = *Global::getGlobal();
    return {cText(global.getResolution()), getCurrentVersion(), cText(global.getESN()),
            cText(global.getIMSI())};
}

std::string Bridge::getCurrentVersion() const {
    return cText(Global::getGlobal()->getVersion());
}

void Bridge::processUpgrade(bool versionOnly) {
    LogicManagerModule::instance()->doGetClientVersion(versionOnly, versionOnly);
}

void Bridge::processUpgradeResponse(const std::string& latest, const std::string& current) {
    forEach([&](Bridge& bridge) {
        if (const auto delegate = bridge.versionManagementBridgetDelegate)
            delegate->processUpgradeResponse(latest, current);
    });
}
