#include "view/screens/DeviceScreens.h"

#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"

namespace Utils {

void startPickerImageFromCamera(View* view, int type, int quality, bool isScript) {
    kestViewController::getInstance()->startImagePicker(view, type, quality, isScript);
}

void startWifiServer() {
    const auto screen = Screens::make(ScreenId::WifiTransfer);
    const auto top = kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
    if (screen && top) top->presentViewController(screen, true);
}

}  // namespace Utils
