#include "Classes/phone/DemoCenterViewController.h"

#include "logic/LogicManagerModule.h"
#include "platform/device/NSBundle.h"
#include "view/screens/Screens.h"

void DemoCenterViewController::viewDidLoad() {
    InstalledAppsScreen::viewDidLoad();
    setTitle(NSLocalizedString("common.democenter"));
    setRightBarItem(NSLocalizedString("phone.apps"));
    LogicManagerModule::switchDemocenterAndBaseclient(NetWorkSettingDemoCentre);
}

void DemoCenterViewController::showAppManager() {
    push(Screens::make(ScreenId::DemoAppManager));
}
