// The bridge's share in the server's settings, the user's registration and the client's own version.
#include "Classes/bridge/Bridge.h"
#include "conn/Http.h"
#include "conn/Registration.h"
#include "event/Alerts.h"
#include "logic/LogicManagerModule.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "platform/device/NSBundle.h"
#include "view/window/WinManagerModule.h"

namespace {

bool areAppsOpen() {
    return !WinManagerModule::instance()->getWindows().isEmpty();
}

}  // namespace

// ---- The server

void Bridge::processSettingInfoRequest() {
    if (settingManagementBridgeDelegate)
        settingManagementBridgeDelegate->processSettingInfoDictionary(
            ServerSettings::shown(*Global::getGlobal()->getOaSetInfo()));
}

bool Bridge::processSaveSettingInfo(ServerSettings::Values typed, std::string& error) {
    // A port that isn't used may be left out, the address may not.
    if (typed["useHttps"].empty() && typed["sslport"].empty()) typed.erase("sslport");
    error = typed["ip"].empty() ? NSLocalizedString("setting.ip.fail") : "";
    if (!error.empty()) return false;
    const ServerSettings::Outcome outcome = LogicManagerModule::saveServer(typed);
    if (!Global::getGlobal()->isDirectLoadApp() && outcome.isOtherServer && areAppsOpen())
        Utils::ask(ResMng::getResVal("common.setsuccess_rebootapp"),
                   [] { LogicManagerModule::instance()->doExitAllApp(); });
    error = outcome.fault;
    return error.empty();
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
    const JRef<String*> phone = newString(typed.phone)->trim(), name = newString(typed.name)->trim(),
                        code = newString(typed.enterpriseCode)->trim();
    const OaSetInfo& now = *Global::getGlobal()->getOaSetInfo();
    const bool isOtherUser = !now.phone_->equalsIgnoreCase(phone) || !now.name_->equalsIgnoreCase(name) ||
                             !now.ec_->equalsIgnoreCase(code);
    const char* fault = Registration::findFault(name, phone, code);
    if (!fault && !(isOtherUser || Registration::isOverdue() ? Registration::submit(name, phone, code)
                                                             : Registration::keep(name, phone, code)))
        fault = "logic.savefailed";
    if (fault) {
        showProcessDialog(Dialog::Text, NSLocalizedString(fault));
        return false;
    }
    if (isOtherUser && areAppsOpen()) {
        Utils::ask(ResMng::getResVal("common.regeditsetsuccess_rebootapp"),
                   [] { LogicManagerModule::instance()->doExitAllApp(); });
        Http::getInstance()->resetNetworkInfo(false);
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
