// The screens of the tablet's menu shell, as others ask for them, and which shell a tablet starts with.

#include "Classes/Screens.h"
#include "Classes/pad/PadEnterClientVC.h"
#include "Classes/pad/PadHomeVC.h"
#include "Classes/pad/PadMoreVC.h"

namespace {

TabletShell chosenShell = TabletShell::Menu;

std::shared_ptr<UIViewController> makeStartScreen() {
    if (chosenShell == TabletShell::Desktop) return Screens::make(ScreenId::PadDesktop);
    return std::make_shared<PadHomeVC>();
}

}  // namespace

void chooseTabletShell(TabletShell shell) {
    chosenShell = shell;
}

Screens::Table padScreens() {
    static constexpr Screens::Row rows[] = {
        {ScreenId::PadStart, makeStartScreen, Screens::row<PadHomeVC>(ScreenId::PadStart).isOne},
        Screens::row<PadEnterClientVC>(ScreenId::PadEntry),
        Screens::row<PadMore4DemoVC>(ScreenId::PadDemoMenu),
        Screens::row<PadMoreVC>(ScreenId::PadMenu),
    };
    return rows;
}
