// Functions of "util" that mean something only on other platforms. Pages call them all the same, so they are
// there and give a fixed answer.
#include "html/js/util/UtilTables.h"

UtilTable constantFunctions() {
    const auto nothing = [](ScriptCall&) {};
    const auto none = [](ScriptCall&) { return nullptr; };
    const auto yes = [](ScriptCall&) { return true; };
    return {
        {"getApn() -> null", none},
        {"openSystemDial(ignored...) -> null", none},
        {"getSystemAccount() -> null", none},
        {"getSystemPassword() -> null", none},
        {"getSecretToken() -> null", none},
        {"getTokenTimeout() -> null", none},
        {"getNativeVersion() -> null", none},
        {"getSimSerialNumber() -> null", none},
        {"startApnSetting() -> true", yes},
        {"isSupportBluetooth() -> true", yes},
        {"isSupportWifi() -> true", yes},
        {"null4IntFunction() -> 0", [](ScriptCall&) { return 0; }},
        {"null4BoolFunction() -> false", [](ScriptCall&) { return false; }},
        {"openVideoPlayer(ignored...) // does nothing: use openVideo", nothing},
        {"startActivity(ignored...) // does nothing", nothing},
        {"openApnSetting(ignored...) // does nothing", nothing},
        {"startMainView(ignored...) // does nothing", nothing},
        {"startSendMailView(ignored...) // does nothing: use MailObject", nothing},
        {"startInboxMailView(ignored...) // does nothing", nothing},
        {"startSettingView(ignored...) // does nothing", nothing},
    };
}
