// The user's registration, the demo centre, and what follows when the client turns to another server.
#include "conn/Registration.h"
#include "conn/ServerSettings.h"
#include "event/Alerts.h"
#include "event/HttpReqEvent.h"
#include "logic/LogicManagerModule.h"
#include "os/base/HashMap.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/device/NSBundle.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr char DemoAppId[] = "edn@lumenwise";
constexpr int DemoPort = 8194;
constexpr char DemoEnterprise[] = "appstore";

}  // namespace

void LogicManagerModule::doRegister() {
    const PropertyList& stored = Global::getGlobal()->getKESTDictionary();
    const auto value = [&stored](const char* key) {
        return Utils::escapexml(newString(stored[key].text()))->str();
    };
    HashMap values;
    values.put("username", value("name").c_str());
    values.put("phonenum", value("phone").c_str());
    values.put("ec", value("ec").c_str());
    openBundlePage("registration", values);
}

void LogicManagerModule::doSaveUserInfo(ExecuteScriptEvent& event) {
    if (!event.postParam) return;
    // A company's own page may do without the code, which its settings file names.
    const JRef<String*> code = event.postParam->get("ec") ? postedValue(event, "ec") : nullptr;
    const char* fault =
        Registration::save(postedValue(event, "username"), postedValue(event, "phone"), code,
                           {event.appId, WinManagerModule::instance()->findPage(event.param).get()});
    if (fault) Utils::showAlertTexts(AlertError, "common.tip", fault);
}

// ---- Servers

int LogicManagerModule::enterDemo(const JRef<String*>& asker) {
    const JRef<OaSetInfo*> settings = Global::getGlobal()->getOaSetInfo();
    const auto demo = NSBundle::mainBundle().pathForResource("kestsetting_demo", "plist");
    const std::string demoServer = PropertyList::readDictionary(demo.value_or(""))["Http ip"].text();
    if (!demoServer.empty() && settings->ip_->equals(demoServer.c_str()) && settings->port_ == DemoPort &&
        settings->ec_->equals(DemoEnterprise))
        return Utils::openApp(newString(DemoAppId));
    // The answer changes the settings.
    if (ServerSettings::mayChange(asker))
        aSend(ModuleConnect, new HttpReqEvent(newString(HomeAppId), RequestDemoCentre));
    else
        Utils::showAlertTexts(AlertError, "common.tip", "logic.savefailed");
    return 0;
}

void LogicManagerModule::resetNetworkInfo(bool showTip, const JRef<String*>& message) {
    if (!WinManagerModule::instance()) return;
    // Open pages stay: each app talks to the server that it belongs to, and people may be writing there.
    if (showTip) Utils::showAlert(AlertPlain, ResMng::getResVal("common.tip"), message);
    ServerSettings::changeConnect(false);
}

bool LogicManagerModule::switchDemocenterAndBaseclient(NetWorkSettingType type) {
    Global& global = *Global::getGlobal();
    if (global.getNetWorkSetingType() == type) return false;
    global.setNetWorkSettingType(type);
    resetNetworkInfo(false, newString(""));
    return true;
}
