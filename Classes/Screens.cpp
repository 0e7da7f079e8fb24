#include "Classes/Screens.h"

#include "Classes/bridge/Bridge.h"

void installScreens() {
    Screens::install({
        desktopScreens(),
        handWritingScreens(),
        lockScreens(),
        manageScreens(),
        padScreens(),
        phoneScreens(),
        voiceScreens(),
        photoScreens(),
        scannerScreens(),
        contactScreens(),
        storeScreens(),
        wifiScreens(),
    });
    static const JRef<Bridge*> engineBridge = new Bridge();
    EngineBridge::setCurrent(*engineBridge);
}
