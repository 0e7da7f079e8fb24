#include "platform/device/UIScreen.h"

#include "platform/device/DeviceRecord.h"
#include "platform/device/UIApplication.h"
#include "platform/device/UIDevice.h"

UIScreen& UIScreen::mainScreen() {
    static UIScreen screen;
    return screen;
}

CGRect UIScreen::bounds() const {
    return {{0, 0}, DeviceRecord::current().screen};
}

CGRect UIScreen::applicationFrame() const {
    const CGFloat bar = UIApplication::sharedApplication().statusBarFrame().size.height;
    const CGSize screen = DeviceRecord::current().screen;
    return {0, bar, screen.width, screen.height - bar};
}

CGFloat UIScreen::scale() const {
    return DeviceRecord::current().scale;
}

int UIScreen::coveredByStatusBar() const {
    return UIDevice::currentDevice().systemVersionNumber() >= 7 ? 20 : 0;
}
