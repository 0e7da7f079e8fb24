#include "Classes/store/NativeBaseVC.h"

#include "Classes/bridge/Bridge.h"
#include "os/global/Global.h"

void NativeBaseVC::viewDidLoad() {
    const std::pair<const char*, Change> notices[] = {
        {AppNotice::Installed, Change::Downloaded},
        {AppNotice::Uninstalled, Change::Removed},
        {AppNotice::ListCompared, Change::ListCompared},
        // The installer may have been a window beside the client's, which then never left the foreground.
        {UIApplicationDidBecomeActiveNotification, Change::UserIsBack}};
    for (const auto& [name, change] : notices)
        observe(name, [this, change = change](const NSNotification&) { appsChanged(change); });
}

void NativeBaseVC::setShowing(bool shows) {
    static int showing = 0;  // two while one slides over the other
    if (std::exchange(isShowing_, shows) == shows) return;
    showing += shows ? 1 : -1;
    if (Global* global = Global::getGlobal()) global->setisInNativeView(showing > 0);
}
