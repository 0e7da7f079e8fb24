// Functions of "util" for the settings of the server and the VPN, the user's registration, and the app's
// looks.
#include "conn/Registration.h"
#include "conn/ServerSettings.h"
#include "event/Alerts.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/js/client/JSPushServiceInfoValue.h"
#include "html/js/client/JSRegisterinfoValue.h"
#include "html/js/client/JSSettingInfoValue.h"
#include "html/js/device/JSSangforInfoValue.h"
#include "html/js/net/JSResponseInfoValue.h"
#include "html/js/util/UtilTables.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/PlatformPath.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSUserDefaults.h"
#include "view/progress/ProgressManager.h"
#include "view/screens/BaseViewController.h"
#include "view/window/Window.h"

namespace {

constexpr int VpnNotConnected = 1;

void reloadApp(HtmlPage& page) {
    EventManager::getInstance()->postEvent(ModuleWindows, new ReloadApplicationEvent(page.appId));
}

void resetVpn(HtmlPage& page) {
    BaseViewController* host = page.getHostWindow();
    if (!host || host->getSangforVpnStatus() == VpnNotConnected) return;
    host->setVpncallback({});
    host->stopvpn();
    reloadApp(page);
}

/// Puts the settings of the argument in force and writes them to their file.
template <void (*Afterwards)(HtmlPage&)>
ScriptValue saveSettings(HtmlPage& page, ScriptCall& call) {
    if (call.count() != 1) {
        Utils::showAlert(AlertError, newString("error"), newString("saveSetting方法参数有误"));
        return {};
    }
    auto* given = call[0].native<JSSettingInfoValue>();
    if (!given) return false;
    // What is under way goes on when only the VPN changes; the next save of the settings looks at the rest.
    bool& isOtherNetwork = Global::getGlobal()->getOaSetInfo()->networkChanged_;
    const bool isPutOff = Afterwards == resetVpn && std::exchange(isOtherNetwork, false);
    const bool isSaved =
        ServerSettings::apply(JRef<OaSetInfo*>(&given->settings()), page.appId).fault.empty();
    isOtherNetwork |= isPutOff;
    if (!isSaved) return false;
    Afterwards(page);
    return true;
}

class RegisteringScript : public Object, public RegistrationCaller {
  public:
    ScriptFunction onSuccess, onFailure;

    bool registrationAnswered(const RegistrationAnswer& answer) override {
        const JRef<Object*> kept = this;  // the function may close the page
        const ScriptFunction& function = answer.status == 0 ? onSuccess : onFailure;
        if (function)
            function.call({JSResponseInfoValue::create(answer)});
        else
            ProgressManager::getInstance()->letUserLeave();
        return bool(function);
    }
    bool hearsRefusal() const override { return bool(onFailure); }
};

/// setRegister(info, onSuccess, onFailure)
void setRegister(HtmlPage& page, ScriptCall& call) {
    const auto* user = call[0].native<JSRegisterinfoValue>();
    if (!user) return;
    const JRef<RegisteringScript*> caller = new RegisteringScript;
    caller->onSuccess = call[1].function();
    caller->onFailure = call[2].function();
    page.addCallBackObj(caller);
    if (Registration::submit(user->name, user->phone, user->enterpriseCode,
                             {page.appId, &page, caller.get()}))
        return;
    const JRef<String*> fault = ResMng::getResVal("logic.savefailed");
    if (!caller->registrationAnswered({-1, fault}))
        Utils::showAlert(AlertError, ResMng::getResVal("common.tip"), fault);
}

ScriptValue serviceInfo(ScriptCall& call) {
    const JRef<OaSetInfo*> settings = JSSettingInfoValue::recordFor(call.page());
    const JRef<JSPushServiceInfoValue*> service = new JSPushServiceInfoValue;
    service->url = settings->newPushType_ ? settings->pushServiceUrl_
                                          : newString(settings->ownAddress().text() + PlatformPath::Requests);
    service->isSubscribed = settings->newPushType_ && settings->pushSubscribed_;
    return JSPushServiceInfoValue::pushServiceInfoClass_.of(service);
}

bool setWelcomeImage(HtmlPage& page, ScriptCall& call) {
    const std::string path = readablePath(page, call[0]);
    if (path.empty() || !NSFileManager::fileExistsAtPath(path) || NSFileManager::isFolder(path)) return false;
    return NSUserDefaults::standardUserDefaults().setObject(path, "DEFAULTIMAGEFORPROGROMSTARTRUNNING");
}

}  // namespace

UtilTable settingFunctions() {
    return {
        {"getSetting() -> SettingInfo // only to read: what is written into it holds at once, for all apps",
         [](ScriptCall& call) {
             return JSSettingInfoValue::settingInfoClass_.of(
                 new JSSettingInfoValue(JSSettingInfoValue::recordFor(call.page())));
         }},
        {"getSangforInfo() -> SangforInfo",
         [](ScriptCall& call) {
             return JSSangforInfoValue::sangforInfoClass_.of(new JSSangforInfoValue(call.page()));
         }},
        {"saveSetting(settingInfo) -> boolean // make it by new SettingInfo(), which begins with the present "
         "values; the app starts anew",
         saveSettings<reloadApp>},
        {"saveSangforInfo(sangforInfo) -> boolean", saveSettings<resetVpn>},
        {"getRegister() -> RegisterInfo // what the user has typed, and no proof of who he is",
         [](ScriptCall& call) {
             return JSRegisterinfoValue::registerinfoClass_.of(new JSRegisterinfoValue(call.page()));
         }},
        {"setRegister(registerInfo, succeeded(answer)?, failed(answer)?) // var me = util.getRegister(); "
         "me.username = 'Ann'; util.setRegister(me, done). Without succeeded the app starts anew, after a "
         "question where somebody is at work in it: give it in an onload, or that never ends",
         setRegister},
        {"getServiceInfo() -> PushServiceInfo", serviceInfo},
        {"setCdf(theme) -> boolean // util.setCdf('night'): the app starts anew with it, also if it has it "
         "already: in an onload ask getCdf() first, or that never ends",
         [](HtmlPage& page, ScriptCall& call) {
             const JRef<String*> theme = call[0].text();
             return page.window && page.window->setCdf(theme);
         }},
        {"getCdf() -> text",
         [](HtmlPage& page) { return page.window ? page.window->getCdf() : String::nullString(); }},
        {"setWelcomeImg(path) -> boolean // the picture of the next start", setWelcomeImage},
    };
}
