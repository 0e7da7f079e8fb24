// The windows of the open apps, and the events that open, close and turn their pages.
#include "view/window/WinManagerModule.h"

#include "conn/Http.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "conn/events/GetImageRspEvent.h"
#include "conn/events/ServerMsgEvent.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/OpenLinkEvent.h"
#include "event/OpenPageEvent.h"
#include "event/PopupPageEvent.h"
#include "event/PushEvent.h"
#include "event/ScrollPageEvent.h"
#include "html/view/core/View.h"
#include "os/global/Global.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Animations.h"
#include "os/utils/Apps.h"
#include "platform/device/UIDevice.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/Display.h"
#include "platform/views/UIWindow.h"
#include "view/cache/DatabaseManager.h"
#include "view/device/sound/AudioManager.h"
#include "view/push/PushManagerModule.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/KestNavigationControllerViewController.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"
#include "view/window/HomeDesktop.h"
#include "view/window/switcher/AppSwitcher.h"

WinManagerModule* WinManagerModule::instance() {
    return static_cast<WinManagerModule*>(EventManager::getInstance()->getModule(ModuleWindows));
}

WinManagerModule::WinManagerModule() {
    const JRef<OaSetInfo*> settings = Global::getGlobal()->getOaSetInfo();
    if (!settings->isAnimation_) return;
    enterAnimation_ = Utils::parserAnimation(settings->openAnimation_, AnimationNone);
    closeAnimation_ = Utils::parserAnimation(settings->closeAnimation_, AnimationNone);
}

WinManagerModule::~WinManagerModule() {
    Screens::closePatternLock();
    setFront(nullptr);
}

void WinManagerModule::endPages() {
    for (int i = windows_.length() - 1; i >= 0; i--) JRef<Window*>(windowAt(i))->dropPages();
    setFront(nullptr);  // the screens below come to light once more, and may ask for anything
}

int WinManagerModule::handleEvent(EventObj& event) {
    switch (event.typeId) {
        case EventOpenPage:
            return handleOpenPage(static_cast<OpenPageEvent&>(event));
        case EventClosePage:
            return handleClosePage(static_cast<ClosePageEvent&>(event));
        case EventOpenLink:
            return handleOpenLinkEvent(static_cast<OpenLinkEvent&>(event));
        case EventPopupPage:
            return handlePopPage(static_cast<PopupPageEvent&>(event));
        case EventExecuteScript: {
            const JRef<String*> command = static_cast<ExecuteScriptEvent&>(event).command;
            JRef<String*> rest;
            UrlUtil::parseUrl(command, rest);
            if (command->startsWith("script:dlmng.")) doDownLoadScript(rest);
            return 0;
        }
        case EventCloseApplication:
            return handleCloseApplication(static_cast<CloseApplicationEvent&>(event));
        case EventRefresh: {
            auto& refresh = static_cast<RefreshEvent&>(event);
            if (refresh.pageIndex == RefreshEvent::HomePage && homeView_) homeView_->reloadAppData();
            if (refresh.pageIndex != RefreshEvent::CurrentPage) return 0;
            const JRef<Window*> window = findWindow(refresh.appId);
            return window ? window->handleRefreshEvent(refresh) : 0;
        }
        case EventGetImageRsp:
            handleGetImageRsp(static_cast<GetImageRspEvent&>(event));
            return 0;
        case EventShake:
            processShake(static_cast<ShakeEvent&>(event));
            return 0;
        case EventServerMsg: {
            const auto& message = static_cast<ServerMsgEvent&>(event);
            showAlert(message.alertType, message.title, message.message, message.action, nullptr,
                      String::nullString(), nullptr);
            return 0;
        }
        case EventOpenApp: {
            const JRef<String*> appId = static_cast<OpenAppEvent&>(event).appId;
            Window::createAppInfoTable(appId);
            openApp(appId, true);
            return 0;
        }
        case EventClosePush:
            handleClosePushEvent(static_cast<ClosePushEvent&>(event));
            return 0;
        case EventScrollPage:
            handleScrollPageEvent(static_cast<ScrollPageEvent&>(event));
            return 0;
        case EventReloadApplication: {
            const auto& reload = static_cast<ReloadApplicationEvent&>(event);
            Window::createAppInfoTable(reload.appId);
            reloadApp(reload.appId, reload.sessions);
            return 0;
        }
        case EventPushCallback:
            handlePushNews(static_cast<onPushcallbackEvent&>(event));
            return 0;
        default:
            return 0;
    }
}

int WinManagerModule::handleCloseApplication(const CloseApplicationEvent& event) {
    const JRef<Window*> window = findWindow(event.appId);
    if (event.onlyWithoutPages && (!window || !window->pages->isEmpty())) return 0;
    if (event.hasBeenOpen) {
        Http::getInstance()->appClosed(event.appId, event.onlyWithoutPages);
        appClosed(event.appId);
    }
    return closeApplication(event.appId);
}

void WinManagerModule::handlePushNews(onPushcallbackEvent& event) {
    const JRef<String*> appId = Utils::appIdFrom(event.message->appid);
    const JRef<Window*> window = isEmpty(appId) ? getActiveWindow() : findWindow(appId);
    // The page that was to take it may have closed since, or be covered.
    if (!window || !window->handlePushbackEvent(event)) PushManagerModule::offerList();
}

// ---- Windows

JRef<Window*> WinManagerModule::findWindow(const JRef<String*>& appId) const {
    if (isEmpty(appId)) return windowAt(windows_.length() - 1);
    for (int i = 0; i < windows_.length(); i++)
        if (windowAt(i)->appId->equals(appId)) return windowAt(i);
    return nullptr;
}

int WinManagerModule::indexOf(const Window& window) const {
    for (int i = 0; i < windows_.length(); i++)
        if (windowAt(i) == &window) return i;
    return -1;
}

std::vector<JRef<HtmlPage*>> WinManagerModule::openPages() const {
    std::vector<JRef<HtmlPage*>> found;
    for (int i = 0; i < windows_.length(); i++)
        for (int j = 0; j < windowAt(i)->pages->length(); j++) found.emplace_back(windowAt(i)->pageAt(j));
    return found;
}

JRef<HtmlPage*> WinManagerModule::findPage(const JRef<String*>& uniqueId) const {
    const auto isMeant = [&uniqueId](const HtmlPage& page) { return page.uniqueId->equals(uniqueId); };
    for (int i = 0; i < windows_.length() && !isEmpty(uniqueId); i++)
        for (int j = 0; j < windowAt(i)->pages->length(); j++)
            if (HtmlPage* page = windowAt(i)->pageAt(j)->findMember(isMeant)) return page;
    return nullptr;
}

JRef<Window*> WinManagerModule::getActiveWindow() const {
    return front_ ? JRef<Window*>(front_.get()) : findWindow(nullptr);
}

JRef<HtmlPage*> WinManagerModule::getActivePage() const {
    const JRef<Window*> window = getActiveWindow();
    return window ? window->getActivePage() : nullptr;
}

JRef<HtmlPage*> WinManagerModule::pageInFront() const {
    return front_ ? front_->getActivePage() : nullptr;
}

void WinManagerModule::removeWindow(const JRef<Window*>& window) {
    window->dropPages();
    if (!window->appId->equals(HomeAppId)) DatabaseManager::getInstance()->closeDataBase(window->appId);
    windows_.remove(window);
    auto& below = Global::getGlobal()->savedRootControllers;
    if (front_ == window.get()) setFront(below.empty() ? nullptr : windowOf(below.back()));
    std::erase(below, window->getSysView());
    RunLoop::main().callAfter(0, this, [this] { followFront(); });  // what was to be told there
}

// ---- Pages

int WinManagerModule::openSysPage(int place) {
    switch (place) {
        case SysPageHome:
            bringToFront(findWindow(newString(HomeAppId)));
            if (const JRef<Window*> home = front_.get()) home->startSeen();
            break;
        case SysPageNetConnect:
            if (!sysPage(SysPageNetConnect)) createNCPage();
            break;
        case SysPageDownloads:
            if (!sysPage(SysPageDownloads)) createDLPage();
            break;
        case SysPagePushList:
            if (!sysPage(SysPagePushList)) createPushListPage();
            break;
        case SysPageSwitcher:
            AppSwitcher::show();
            break;
        case SysPageToast:
            break;
        default:
            return 0;
    }
    sysPages_[static_cast<size_t>(place)].shown = true;
    return 0;
}

int WinManagerModule::handlePopPage(PopupPageEvent& event) {
    // The view that asked may have gone meanwhile, by itself or with its page.
    const View* opener = event.openerView.get();
    HtmlPage* page = opener ? opener->getPage() : nullptr;
    const bool isPageClosed = page && page->window && page->window->getPageIndex(page) < 0;
    if (event.openerView.isGone() || isPageClosed) return 0;
    JRef<Window*> window = findWindow(event.appId);
    if (!window && !isEmpty(event.pageId)) return 0;  // the app of the page that asked has been closed
    if (!window) window = openWindow(event.appId);
    window->handlePopPageEvent(event);
    return 0;
}

// ---- Closing

int WinManagerModule::handleClosePage(ClosePageEvent& event) {
    if (closeFloatingPage(event.pageId)) return 1;
    if (event.sysPageIndex >= 0 && event.sysPageIndex < SysPageCount) {
        closeSysPage(event.sysPageIndex);
        return 1;
    }
    for (int place = 0; place < SysPageCount; place++) {
        const SysPagePlace& one = sysPages_[static_cast<size_t>(place)];
        if (!one.page || !one.shown || !one.page->uniqueId->equals(event.pageId)) continue;
        closeSysPage(place);
        return 1;
    }

    const JRef<HtmlPage*> page = findPage(event.pageId);
    const JRef<Window*> window = page && page->window   ? JRef<Window*>(page->window.get())
                                 : isEmpty(event.appId) ? getActiveWindow()
                                                        : findWindow(event.appId);
    if (window) window->handleClosePageEvent(event);
    return 0;
}

/// False for a page's field, and where another screen has come over it.
static bool typeOnInScreen(const TypedInto& before) {
    const auto window = kestViewController::getInstance()->getVantroKeyWindow();
    const auto root = window ? window->rootViewController() : nullptr;
    auto* const field = dynamic_cast<UIView*>(before.field.get());
    if (!root || !field || UIResponder::firstResponder() ||
        !field->isDescendantOfView(root->topmostPresentedViewController()->view().get()) ||
        !field->becomeFirstResponder())
        return false;
    UITextInputMode::goOnAt(before.caret);
    return true;
}

void WinManagerModule::interruptTyping() {
    const JRef<Window*> window = getActiveWindow();
    const JRef<HtmlPage*> below = window ? window->getPageBelowAlerts() : nullptr;
    if (UIResponder* const field = UIResponder::firstResponder())
        typedInto_ = {below ? below->focusedView : nullptr, UITextInputMode::caret(), field};
    const auto screens = kestViewController::getInstance()->getVantroKeyWindow();
    if (screens) screens->endEditing(true);
}

bool WinManagerModule::isAlertShown() const {
    const auto isOpen = [](const HtmlPage* page) {
        const auto* alert = dynamic_cast<const AlertPage*>(page);
        return alert && alert->needShow && !alert->isRead;
    };
    for (int i = 0; i < popPages_.length(); i++)
        if (isOpen(popPages_.at<HtmlPage*>(i))) return true;
    return std::ranges::any_of(openPages(), [&](const auto& page) { return isOpen(page.get()); });
}

void WinManagerModule::goOnTyping() {
    if (isAlertShown()) return;
    const TypedInto typedInto = std::exchange(typedInto_, {});
    const bool goesOn = typeOnInScreen(typedInto);
    const HtmlPage* owner = typedInto.control && !goesOn ? typedInto.control->getPage() : nullptr;
    if (owner && owner->getHostWindow()) owner->getHostWindow()->typedInto = typedInto;
    const auto top = getTopViewControllerWithinAllChildsIncludeSelf();
    if (auto* const screen = dynamic_cast<BaseViewController*>(top.get())) screen->typeOn();
}

bool WinManagerModule::closeFloatingPage(const JRef<String*>& pageId) {
    JRef<HtmlPage*> closed;
    for (int i = 0; i < popPages_.length() && !closed; i++)
        if (popPages_.at<HtmlPage*>(i)->uniqueId->equals(pageId)) closed = popPages_.at<HtmlPage*>(i);
    if (!closed) return false;
    closed->onStop();
    closed->onDestory();
    popPages_.remove(closed);

    if (!popPages_.isEmpty()) return true;
    const auto top = getTopViewControllerWithinAllChildsIncludeSelf();
    const bool isPageSeen = dynamic_cast<BaseViewController*>(top.get());
    // Its answer may have brought up another screen.
    if (const JRef<HtmlPage*> page = isPageSeen ? getActivePage() : nullptr) page->onResume(false);
    goOnTyping();
    return true;
}

void WinManagerModule::closeSysPage(int place) {
    SysPagePlace& one = sysPages_[static_cast<size_t>(place)];
    one.shown = false;
    if (one.page && one.page->getSysView()) one.page->getSysView()->removeFromSuperview();
    if (place == SysPageSwitcher) AppSwitcher::hide();
}

int WinManagerModule::closeApplication(const JRef<String*>& appId) {
    const JRef<Window*> closed = isEmpty(appId) ? nullptr : findWindow(appId);
    const bool wasInFront = closed && front_ == closed.get();
    if (closed) removeWindow(closed);
    if (closed) AudioManager::forgetApp(closed->appId);

    Global* global = Global::getGlobal();
    if (windows_.isEmpty()) {
        const bool tablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
        const auto root = kestViewController::getInstance();
        global->setCurrentScreenSize(
            tablet ? BaseViewController::screenSize(Display::main().interfaceOrientation())
                   : root->view()->frame().size);
        root->openStartApp();
        return 0;
    }
    const JRef<Window*> next = front_.get();
    if (!wasInFront || !next) return 0;  // what is seen was so before, or is the client's own
    global->setCurrentScreenSize(next->getSysView()->view()->frame().size);
    next->startSeen();
    return 0;
}

// ---- Screens

std::shared_ptr<UIViewController> WinManagerModule::getNavigationController() const {
    const auto window = kestViewController::getInstance()->getVantroKeyWindow();
    return window ? window->rootViewController() : nullptr;
}

std::shared_ptr<UIViewController> WinManagerModule::getTopViewControllerWithinAllChildsIncludeSelf() const {
    return kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
}

// ---- Size and orientation

void WinManagerModule::resizeHomePages(int width, int height, bool landscape) {
    for (const SysPagePlace& place : sysPages_)
        if (place.page) place.page->resetPageSize(width, height, landscape);
}

void WinManagerModule::resizePopPages(int, int, bool) {
    for (int i = 0; i < popPages_.length(); i++) {
        const JRef<HtmlPage*> page = popPages_.at<HtmlPage*>(i);
        if (!page->centred) continue;
        page->setNeedsLayout(false);
        page->onResize();
    }
}

void WinManagerModule::resizeCurrentPage(int width, int height, bool landscape) {
    const JRef<Window*> window = front_.get();
    if (!window || window->pages->isEmpty()) return;
    int lowest = window->getActivePageIndex();
    while (lowest > 0 && (window->pageAt(lowest)->centred || window->pageAt(lowest)->isPopup)) lowest--;
    for (int i = lowest; i < window->pages->length(); i++)
        JRef<HtmlPage*>(window->pageAt(i))->resetPageSize(width, height, landscape);
    // Its scripts ask how wide the page on top is.
    if (lowest < window->pages->length() && window->pageAt(lowest)->isSeenThrough())
        window->resizePageByIndex(lowest - 1);
}

int WinManagerModule::getIsSupportLand(const JRef<String*>& appId) const {
    if (!appId) return AppPortrait;
    if (appId->equals(HomeAppId)) return AppBothOrientations;
    for (int i = 0; i < windows_.length(); i++)
        if (windowAt(i)->appId->equalsIgnoreCase(appId)) return windowAt(i)->orientationMode;
    if (!windows_.isEmpty()) return AppBothOrientations;
    const JRef<AppDataInfo*> app = Utils::getAppDataInfoByAppid(appId);
    return app ? app->orientation : AppBothOrientations;
}

void WinManagerModule::tryTurnDeviceOrientationIfNeed(const JRef<String*>& appId) {
    if (getIsSupportLand(appId) == AppPortrait &&
        Display::main().interfaceOrientation() != UIInterfaceOrientationPortrait)
        Display::main().turnInterface(UIInterfaceOrientationPortrait);
}
