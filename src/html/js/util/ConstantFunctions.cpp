// Functions of "util" that mean something only on other platforms. Pages call them all the same, so they are
// there and give a fixed answer.
#include "html/js/util/UtilTables.h"

UtilTable constantFunctions() {
    const auto nothing = [](ScriptCall&) {};
    const auto none = [](ScriptCall&) { return nullptr; };
    const auto yes = [](ScriptCall&) { return true; };
    return {
        {"getApn", 0, none},
        {"openSystemDial", 1, none},
        {"getSystemAccount", 0, none},
        {"getSystemPassword", 0, none},
        {"getSecretToken", 0, none},
        {"getTokenTimeout", 0, none},
        {"getNativeVersion", 0, none},
        {"getSimSerialNumber", 0, none},
        {"startApnSetting", 0, yes},
        {"isSupportBluetooth", 0, yes},
        {"isSupportWifi", 0, yes},
        {"null4IntFunction", 0, [](ScriptCall&) { return 0; }},
        {"null4BoolFunction", 0, [](ScriptCall&) { return false; }},
        {"openVideoPlayer", 5, nothing},
        {"startActivity", 0, nothing},
        {"openApnSetting", 0, nothing},
        {"startMainView", 1, nothing},
        {"startSendMailView", 1, nothing},
        {"startInboxMailView", 1, nothing},
        {"startSettingView", 2, nothing},
    };
}
