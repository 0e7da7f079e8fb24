// The screen that shares the client's files, as pages ask for it.

#include "Classes/Screens.h"
#include "Classes/wifiFtp/wifiFtpServerStartViewController.h"

Screens::Table wifiScreens() {
    static constexpr Screens::Row rows[] = {
        Screens::row<wifiFtpServerStartViewController>(ScreenId::WifiTransfer),
    };
    return rows;
}
