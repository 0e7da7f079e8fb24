// Functions of "util" that tell about the device and the client.
#include <cmath>

#include "conn/DeviceActions.h"
#include "html/js/util/UtilTables.h"
#include "os/global/AccountGlobal.h"
#include "os/global/Global.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/Language.h"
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
        {"getEsn() -> text // the number that the server knows the device by",
         [](ScriptCall&) { return global().getESN(); }},
        {"getImsi() -> text", [](ScriptCall&) { return global().getIMSI(); }},
        {"getDeviceId() -> text // always empty: use getEsn",
         [](ScriptCall&) { return Utils::GetDeviceId(); }},
        {"getOs() -> text", [](ScriptCall&) { return global().getPlatFormOS(); }},
        {"getPhoneModel() -> text", [](ScriptCall&) { return global().getPhoneModel(); }},
        {"getOsVersion() -> text",
         [](ScriptCall&) { return AccountGlobal::getAccountGlobal()->getOSVersion(); }},
        {"getVersion() -> text // the client's", [](ScriptCall&) { return global().getVersion(); }},
        {"getClientId() -> text", [](ScriptCall&) { return global().getOaSetInfo()->clientid_; }},
        {"getManufacture() -> text", [](ScriptCall&) { return DeviceRecord::current().maker; }},
        {"getDeviceType() -> text // 'phone', on tablets too", [](ScriptCall&) { return "phone"; }},
        {"getScreenWidth() -> text // pixels", screenWidth},
        {"getScreenHeight() -> number // pixels", screenHeight},
        {"getScreenOrientation(ignored...) -> text // 'port' or 'land'", screenOrientation},
        {"getNotifyBarHeight() -> number", [](ScriptCall&) { return Utils::getSysBarHeight(); }},
        {"getDpi() -> text // 'hdpi' and the like", densityClass},
        {"getLanguage() -> text // 'en-us' or 'zh-cn'", [](ScriptCall&) { return Language::tag(); }},
        {"getMac() -> text or null", hardwareAddress},
        {"getAvailableMemory() -> number // megabytes", availableMegabytes},
        {"getMobileOperatorName() -> text or null", carrier},
    };
}
