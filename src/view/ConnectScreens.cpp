#include "view/ConnectScreens.h"

#include "conn/RequestOwners.h"
#include "html/HtmlPage.h"
#include "html/view/View.h"
#include "kestclient/AccountGlobal.h"
#include "platform/screens/UINavigationController.h"
#include "platform/services/OtherPrograms.h"
#include "view/WinManagerModule.h"

void ConnectScreens::install() {
    static ConnectScreens screens;
    setCurrent(&screens);
}

// ---- Pages

bool ConnectScreens::isLoginPage(HtmlPage* page) {
    return page->isLogin;
}

bool ConnectScreens::hasScript(HtmlPage* page) {
    return bool(page->script);
}

void ConnectScreens::pagecallback(HtmlPage* group, int child, const JRef<String*>& markup) {
    if (auto* pages = dynamic_cast<GroupedPages*>(group)) pages->pagecallback(child, markup);
}

bool ConnectScreens::hasOpenWindows() {
    WinManagerModule* windows = WinManagerModule::instance();
    return windows && !windows->getWindows().isEmpty();
}

WeakRef<HtmlPage> ConnectScreens::activePage() {
    WinManagerModule* windows = WinManagerModule::instance();
    return windows ? windows->getActivePage().get() : nullptr;
}

void ConnectScreens::setNSImageBody(View* view, const NSData& picture) {
    view->setNSImageBody(picture, true, String::nullString(), false);
}

// ---- Apps of the native store

void ConnectScreens::setOriginAppid(const JRef<String*>& appId) {
    AccountGlobal::getAccountGlobal()->setOriginAppid(appId);
}

std::string ConnectScreens::getDownAddrWithInfoAddr(const std::string& address) {
    return AccountGlobal::getAccountGlobal()->getDownAddrWithInfoAddr(address);
}

// ---- Screens

void ConnectScreens::showNetConnectPage(const JRef<HttpResponseProgressInfo*>& progress) {
    if (WinManagerModule* windows = WinManagerModule::instance())
        windows->processHttpResponseProgressInfo(progress);
}

void ConnectScreens::openFileByOtherApp(const JRef<String*>& path, const JRef<String*>&) {
    OtherPrograms::shared().openFile(path->str());
}

void ConnectScreens::popTopScreen() {
    WinManagerModule* windows = WinManagerModule::instance();
    const auto top = windows ? windows->getTopViewControllerWithinAllChildsIncludeSelf() : nullptr;
    if (top && top->navigationController()) top->navigationController()->popViewControllerAnimated(true);
}
