#include "Classes/desktop/BasePageManagement.h"

#include "Classes/desktop/apps/ApplicationListSwitchViewController.h"
#include "Classes/desktop/panel/SettingViewController.h"

void BasePageManagement::showSettingView() {
    currentViewController_.presentViewController(std::make_shared<SettingViewController>(), true);
}

void BasePageManagement::showApplicationListView() {
    currentViewController_.presentViewController(std::make_shared<ApplicationListSwitchViewController>(),
                                                 true);
}
