// The screens of the tablet's desktop shell, as others ask for them.

#include "Classes/Screens.h"
#include "Classes/desktop/DesktopViewController.h"
#include "Classes/desktop/panel/PushViewController.h"

Screens::Table desktopScreens() {
    static constexpr Screens::Row rows[] = {
        Screens::row<DesktopViewController>(ScreenId::PadDesktop),
        Screens::row<PushViewController>(ScreenId::PadPushList),
    };
    return rows;
}
