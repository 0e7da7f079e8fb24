// Functions of "util" for the device's network and the VPN.
#include "conn/DeviceActions.h"
#include "html/HtmlPage.h"
#include "html/js/util/UtilTables.h"
#include "os/net/Network.h"
#include "os/utils/Text.h"
#include "platform/net/NetworkFacts.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/DeviceScreens.h"
#include "view/screens/ScreenUtils.h"
#include "view/window/AppActions.h"

namespace {

constexpr int VpnNotConnected = 1;

bool isInWifi(ScriptCall& call) {
    const std::string name =
        Utils::getConnectionType() == ConnectionWifi ? NetworkFacts::wifiName() : std::string();
    return !name.empty() && call[0].text()->str() == name;
}

bool openNetworkSettings(ScriptCall&) {
    if (!Utils::isCurrentVersionValid(5)) return false;
    Utils::shell(newString("prefs:root=General&path=Network"));
    return true;
}

template <void (BaseViewController::*Change)()>
void changeVpn(HtmlPage& page) {
    if (BaseViewController* host = page.getHostWindow()) (host->*Change)();
}

template <void (BaseViewController::*Change)()>
void changeVpnWithCallback(HtmlPage& page, ScriptCall& call) {
    changeVpn<Change>(page);
    const ScriptFunction callback = call[0].function();
    if (callback && page.getHostWindow()) page.getHostWindow()->setVpncallback(callback);
}

int vpnStatus(HtmlPage& page) {
    return page.getHostWindow() ? page.getHostWindow()->getSangforVpnStatus() : VpnNotConnected;
}

}  // namespace

UtilTable networkFunctions() {
    return {
        {"getConnectState() -> boolean", [](ScriptCall&) { return Utils::getDeviceNetworkState() != 0; }},
        {"getConnectionType() -> number // 0: none, 1: Wi-Fi, 2: another",
         [](ScriptCall&) { return Utils::getConnectionType(); }},
        {"getNetIp() -> text", [](ScriptCall&) { return Utils::getDeviceIP(); }},
        {"checkwifi(name) -> boolean // whether the device is in that Wi-Fi", isInWifi},
        {"startConnectSetting() -> boolean // true, but a desktop opens nothing: ask the user "
         "to open its network settings",
         openNetworkSettings},
        // The system installs the profile that it is handed.
        {"changeapn(address) // opens a profile for the system to install",
         [](HtmlPage& page, ScriptCall& call) { Utils::openFileOrAddress(call[0].text(), &page); }},
        {"startWifiServer() // opens the Wi-Fi transfer",
         [](HtmlPage& page, ScriptCall&) { Utils::showInFront(&page, Utils::startWifiServer); }},
        {"startvpn()", changeVpn<&BaseViewController::startvpn>},
        {"stopvpn()", changeVpn<&BaseViewController::stopvpn>},
        {"startSangforVpn(done(result)?) // done is never called: the client has no VPN, so use the system's",
         changeVpnWithCallback<&BaseViewController::startvpn>},
        {"stopSangforVpn(done(result)?) // done gets 0, but is never called once a start has been tried",
         changeVpnWithCallback<&BaseViewController::stopvpn>},
        {"getSangforVpnStatus(ignored...) -> number // 1: not connected", vpnStatus},
    };
}
