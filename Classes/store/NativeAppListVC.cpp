#include "Classes/store/NativeAppListVC.h"

#include "Classes/store/NativeAppListView.h"

void NativeAppListVC::setAppDataInfoList(const ArrayList& serverApps) {
    appInfoList_ = NativeLocalAppManager::sortWithNetApp(serverApps);
}

void NativeAppListVC::viewDidLoad() {
    NativeBaseVC::viewDidLoad();
    list_ = makeBody<NativeAppListView>([this](const auto& screen) { push(screen); });
    list_->setAppDataInfoList(appInfoList_);
}

void NativeAppListVC::appsChanged(Change change) {
    if (change == Change::Removed) list_->closeActions();
    list_->updateStates();
}
