#include "view/screens/DeviceScreens.h"

#include "event/Alerts.h"
#include "os/global/Global.h"
#include "os/utils/Paths.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/screens/UINavigationController.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"

namespace Utils {

void startPickerImageFromCamera(View* view, HtmlPage* asker, int type, int quality) {
    kestViewController::getInstance()->startImagePicker(view, asker, type, quality);
}

void startWifiServer() {
    const auto top = kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
    if (!top || Screens::isScreen(top.get(), ScreenId::WifiTransfer)) return;
    if (const auto screen = Screens::make(ScreenId::WifiTransfer)) top->presentViewController(screen, true);
}

void showPeoplePicker() {
    const auto top = kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
    if (top) top->presentViewController(Screens::make(ScreenId::PeoplePicker), true);
}

/// Presented where the screen on top has no stack to push on.
static void pushOnTop(const std::shared_ptr<UIViewController>& screen) {
    const auto top = kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
    if (!screen || !top) return;
    if (UINavigationController* navigation = top->navigationController())
        navigation->pushViewController(screen, true);
    else
        top->presentViewController(screen, true);
}

void shareClientToFriends() {
    const JRef<String*> address = Global::getGlobal()->getClientDownLoadUrl();
    if (isEmpty(address))
        return showAlertTexts(AlertPlain, "common.tip",
                              address ? "common.noexistqrcode" : "common.nosupportqrcode");
    pushOnTop(Screens::make(ScreenId::ClientCode));
}

void openNativeStore() {
    NSFileManager::createFolder(GetNativeAppPath()->str());
    pushOnTop(Screens::make(ScreenId::NativeStore));
}

void showRecommendedApps(const ArrayList& apps) {
    const auto screen = Screens::make(ScreenId::NativeAppList);
    auto* list = dynamic_cast<NativeAppListScreen*>(screen.get());
    if (!list) return;
    list->setAppDataInfoList(apps);
    screen->setTitle(NSLocalizedString("common.native.recommended"));
    pushOnTop(screen);
}

}  // namespace Utils
