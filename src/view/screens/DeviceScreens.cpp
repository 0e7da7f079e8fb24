#include "view/screens/DeviceScreens.h"

#include "event/Alerts.h"
#include "os/global/Global.h"
#include "platform/screens/UINavigationController.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"

namespace Utils {

void startPickerImageFromCamera(View* view, int type, int quality, bool isScript) {
    kestViewController::getInstance()->startImagePicker(view, type, quality, isScript);
}

void startWifiServer() {
    const auto top = kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
    if (!top || Screens::isScreen(top.get(), ScreenId::WifiTransfer)) return;
    if (const auto screen = Screens::make(ScreenId::WifiTransfer)) top->presentViewController(screen, true);
}

void showPeoplePicker() {
    static std::weak_ptr<UIViewController> shown;
    if (const auto open = shown.lock(); open && open->presentingViewController()) return;
    const auto picker = Screens::make(ScreenId::PeoplePicker);
    const auto top = kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
    shown = picker;
    if (picker && top) top->presentViewController(picker, true);
}

void shareClientToFriends() {
    const JRef<String*> address = Global::getGlobal()->getClientDownLoadUrl();
    if (isEmpty(address))
        return showAlertTexts(AlertPlain, "common.tip",
                              address ? "common.noexistqrcode" : "common.nosupportqrcode");
    const auto screen = Screens::make(ScreenId::ClientCode);
    const auto top = kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
    if (!screen || !top) return;
    if (UINavigationController* navigation = top->navigationController())
        navigation->pushViewController(screen, true);
    else
        top->presentViewController(screen, true);
}

}  // namespace Utils
