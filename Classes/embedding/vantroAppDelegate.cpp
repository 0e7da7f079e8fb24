#include "Classes/embedding/vantroAppDelegate.h"

#include "Classes/Screens.h"
#include "platform/device/UIScreen.h"
#include "platform/views/UIWindow.h"
#include "view/screens/Screens.h"

bool vantroAppDelegate::didFinishLaunchingWithOptions(const UILaunchOptions&) {
    installScreens();
    window = std::make_shared<UIWindow>(UIScreen::mainScreen().bounds());
    viewController = Screens::make(ScreenId::PadDesktop);
    window->setRootViewController(viewController);
    window->makeKeyAndVisible();
    return true;
}
