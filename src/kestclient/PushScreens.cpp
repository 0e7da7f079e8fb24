#include "kestclient/PushScreens.h"

#include "view/progress/ProgressManager.h"
#include "view/screens/EngineBridge.h"
#include "view/window/WinManagerModule.h"

void PushScreens::showList() {
    EngineBridge::current().pushInfoResponse();
}

void PushScreens::refreshList() {
    EngineBridge::current().tryShowPushlistAndRefreshData();
}

bool PushScreens::isListInFront() {
    return EngineBridge::current().isPushListShown();
}

bool PushScreens::isTakenByPage(const JRef<String*>& appId) {
    const JRef<Window*> window = WinManagerModule::instance()->front().get();
    return window && (isEmpty(appId) || window->appId->equalsIgnoreCase(appId)) &&
           window->takesPushMessages();
}

void PushScreens::showCleared() {
    EngineBridge::current().showClearPushInfoDialog();
}

void PushScreens::closeOffer() {
    WinManagerModule::instance()->closePushOffer();
}

void PushScreens::showWaiting(Module& module) {
    ProgressManager& progress = *ProgressManager::getInstance();
    progress.showProgressDialogByProgressInfo(new HttpResponseProgressInfo(ProgressStarted), nullptr);
    progress.setCancelModult(&module);
}

void PushScreens::hideWaiting() {
    ProgressManager::getInstance()->showProgressDialogByProgressInfo(
        new HttpResponseProgressInfo(ProgressEnded), nullptr);
}
