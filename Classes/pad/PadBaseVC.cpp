#include "Classes/pad/PadBaseVC.h"

#include "Classes/common/ClientViewController.h"
#include "platform/device/UIDevice.h"
#include "platform/views/Display.h"

namespace {

/// The side on which the device or else the interface lies already.
UIInterfaceOrientation nearestLandscape() {
    for (const int now :
         {int{UIDevice::currentDevice().orientation()}, int{Display::main().interfaceOrientation()}})
        if (UIInterfaceOrientationMaskLandscape & 1u << now) return static_cast<UIInterfaceOrientation>(now);
    return UIInterfaceOrientationLandscapeRight;
}

}  // namespace

void PadBaseVC::turnToLandscape() {
    const UIInterfaceOrientation side = nearestLandscape();
    Display::main().turnInterface(side);
    Display::main().setOrientation(static_cast<UIDeviceOrientation>(side));
}

void PadBaseVC::viewWillAppear(bool) {
    turnToLandscape();
    ClientViewController::tellEngineOfSize();
}

UIInterfaceOrientation PadBaseVC::preferredInterfaceOrientationForPresentation() {
    return nearestLandscape();
}
