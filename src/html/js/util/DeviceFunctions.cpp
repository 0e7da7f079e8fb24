// Functions of "util" that tell about the device and the client.
#include <cmath>

#include "conn/DeviceActions.h"
#include "html/js/util/UtilTables.h"
#include "os/global/AccountGlobal.h"
#include "os/global/Global.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/UIDevice.h"
#include "platform/device/UIScreen.h"
#include "platform/net/NetworkFacts.h"
#include "view/screens/ScreenUtils.h"
#include "view/window/WinManagerModule.h"

namespace {

Global& global() {
    return *Global::getGlobal();
}

int pixelsOf(double points) {
    return static_cast<int>(UIScreen::mainScreen().scale() * static_cast<int>(points));
}

/// A text, while the height is a number: pages count on both.
std::string screenWidth(ScriptCall&) {
    return std::to_string(pixelsOf(global().getCurrentScreenSize().width));
}

int screenHeight(ScriptCall&) {
    constexpr int StatusBarHeight = 20;
    return pixelsOf(global().getCurrentScreenSize().height + StatusBarHeight);
}

const char* screenOrientation(ScriptCall&) {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows && windows->getIsUIInterfaceOrientationLands() ? "land" : "port";
}

JRef<String*> densityClass(ScriptCall&) {
    return UIScreen::mainScreen().scale() >= 2 ? newString("xhdpi") : Utils::dpiToString(global().getDPI());
}

/// Newer systems keep it to themselves.
ScriptValue hardwareAddress(ScriptCall&) {
    if (Utils::isCurrentVersionValid(7)) return nullptr;
    return NetworkFacts::hardwareAddress();
}

double availableMegabytes(ScriptCall&) {
    return std::round(UIDevice::currentDevice().availableMemory() * 10) / 10;
}

ScriptValue carrier(ScriptCall&) {
    const std::string& name = DeviceRecord::current().carrierName;
    return name.empty() ? ScriptValue(nullptr) : ScriptValue(name);
}

}  // namespace

UtilTable deviceFunctions() {
    return {
        {"getEsn", 0, [](ScriptCall&) { return global().getESN(); }},
        {"getImsi", 0, [](ScriptCall&) { return global().getIMSI(); }},
        {"getDeviceId", 0, [](ScriptCall&) { return Utils::GetDeviceId(); }},
        {"getOs", 0, [](ScriptCall&) { return global().getPlatFormOS(); }},
        {"getPhoneModel", 0, [](ScriptCall&) { return global().getPhoneModel(); }},
        {"getOsVersion", 0, [](ScriptCall&) { return AccountGlobal::getAccountGlobal()->getOSVersion(); }},
        {"getVersion", 0, [](ScriptCall&) { return global().getVersion(); }},
        {"getClientId", 0, [](ScriptCall&) { return global().getOaSetInfo()->clientid_; }},
        {"getManufacture", 0, [](ScriptCall&) { return DeviceRecord::current().maker; }},
        {"getDeviceType", 0, [](ScriptCall&) { return "phone"; }},  // on tablets too
        {"getScreenWidth", 0, screenWidth},
        {"getScreenHeight", 0, screenHeight},
        {"getScreenOrientation", 1, screenOrientation},
        {"getNotifyBarHeight", 0, [](ScriptCall&) { return Utils::getSysBarHeight(); }},
        {"getDpi", 0, densityClass},
        {"getLanguage", 0, [](ScriptCall&) { return Utils::isSystemUseEnglish() ? "en-us" : "zh-cn"; }},
        {"getMac", 0, hardwareAddress},
        {"getAvailableMemory", 0, availableMegabytes},
        {"getMobileOperatorName", 0, carrier},
    };
}
