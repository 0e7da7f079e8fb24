#include "Classes/phone/HomeForAppStoreViewController.h"

#include "Classes/common/ActionButton.h"
#include "Classes/phone/StartBackdrop.h"
#include "logic/LogicManagerModule.h"
#include "platform/device/NSBundle.h"
#include "view/screens/Screens.h"

void HomeForAppStoreViewController::viewDidLoad() {
    hiddenNavigationBar();
    makeBody<StartBackdrop>(0);
    const auto footer = addFooter();
    footer->make<ActionButton>(ActionButton::Kind::Primary, NSLocalizedString("phone.enterdemo"))
        ->onTap(this, [] { LogicManagerModule::instance()->enterDemo(); });
    footer->make<ActionButton>(ActionButton::Kind::Secondary, NSLocalizedString("phone.settings"))
        ->onTap(this, [this] { push(Screens::make(ScreenId::Settings)); });
}

void HomeForAppStoreViewController::viewWillAppear(bool) {
    LogicManagerModule::switchDemocenterAndBaseclient(NetWorkSettingOwnServer);
}
