#include "view/screens/DeviceScreens.h"

#include "platform/device/UIDevice.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"

namespace Utils {

void startPickerImageFromCamera(View* view, int type, int quality, bool isScript) {
    kestViewController::getInstance()->startImagePicker(view, type, quality, isScript);
}

void startWifiServer() {
    const bool isTablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    const auto screen =
        Screens::make("wifiFtpServerStartViewController", isTablet ? "wifiFtpServerStartVC4IPad" : "");
    const auto top = kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
    if (screen && top) top->presentViewController(screen, true);
}

}  // namespace Utils
