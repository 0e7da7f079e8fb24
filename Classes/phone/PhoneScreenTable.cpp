// The phone's screens, as others ask for them.

#include "Classes/Screens.h"
#include "Classes/phone/DemoCenterViewController.h"
#include "Classes/phone/EnterClientViewController.h"
#include "Classes/phone/HomeViewVC.h"

Screens::Table phoneScreens() {
    static constexpr Screens::Row rows[] = {
        Screens::row<DemoCenterViewController>(ScreenId::DemoCenter),
        Screens::row<EnterClientViewController>(ScreenId::Home),
        Screens::row<HomeViewVC>(ScreenId::Start),
    };
    return rows;
}
