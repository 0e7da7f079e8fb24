// The windows of the open apps, and the events that open, close and turn their pages.
#include "view/window/WinManagerModule.h"

#include "conn/Http.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "conn/events/GetImageRspEvent.h"
#include "conn/events/ServerMsgEvent.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "event/OpenLinkEvent.h"
#include "event/OpenPageEvent.h"
#include "event/PopupPageEvent.h"
#include "event/PushEvent.h"
#include "event/ScrollPageEvent.h"
#include "html/AlertPage.h"
#include "html/css/ThemeInfo.h"
#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptValue.h"
#include "html/view/core/View.h"
#include "os/global/Global.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Animations.h"
#include "os/utils/Apps.h"
#include "platform/device/UIDevice.h"
#include "platform/loop/RunLoop.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/Display.h"
#include "platform/views/UIWindow.h"
#include "view/cache/DatabaseManager.h"
#include "view/device/sound/AudioManager.h"
#include "view/progress/ProgressManager.h"
#include "view/push/PushManagerModule.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/KestNavigationControllerViewController.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"
#include "view/window/AppActions.h"
#include "view/window/HomeDesktop.h"
#include "view/window/switcher/AppSwitcher.h"

namespace {

/// What the user saw when he asked for something that has to come first.
class Seen : public Object {
  public:
    WeakRef<Window> app;
    int turns = 0;
    bool isBehind = false;  // it was a page there that has asked
    /// The screens that lay over the app that a visit has brought to the front.
    std::vector<std::weak_ptr<UIViewController>> over;
};

/// Kept by each page. It begins as an event brings an open app to the front with a new page, and all that
/// opens above that page belongs to it.
struct Visit {
    JRef<Object*> from;  // what was Seen before; none where the user has come to the app himself
};

}  // namespace

struct WinManagerModule::Untold {
    JRef<String*> appId;
    std::function<bool()> isThere;  // where it is to be told
    std::function<void()> tell;
    JRef<HttpReqInfo*> request = nullptr;  // that it is about, and which knows whether it outlives the app
};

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
        std::erase_if(untold_, [&event](const Untold& one) {
            if (!one.appId->equals(event.appId)) return false;
            if (one.request) one.request->isAppClosed = true;
            return !one.request;
        });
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

// ---- What is in front

JRef<Window*> WinManagerModule::windowOf(const std::shared_ptr<UIViewController>& screens) const {
    for (int i = 0; i < windows_.length(); i++)
        if (windowAt(i)->getSysView() == screens) return windowAt(i);
    return nullptr;
}

void WinManagerModule::setFront(const JRef<Window*>& window) {
    const JRef<Window*> before = front_.get();
    if (before != window) Screens::closePatternSetting();  // it belongs to the app that has asked for it
    if (before != window && before) before->stopPages(false);
    // First: its page may be laid out anew as it appears.
    front_ = window.get();
    leadsOn_.clear();
    awaitedVisit_ = {};
    AppUnits::setFront(window ? &window->units : nullptr);
    Global& global = *Global::getGlobal();
    global.resetDownLoadDic();
    const StyleMap downloads = window && window->themeInfo ? window->themeInfo->downloads : StyleMap();
    for (int i = 0; i < downloads.size(); i++)
        global.setDownloadDicWithKeyValue(downloads.keyAt(i), downloads.valueAt(i));

    const auto screen = kestViewController::getInstance()->getVantroKeyWindow();
    auto& below = global.savedRootControllers;
    std::shared_ptr<UIViewController> screens;
    if (window) {
        if (!window->turn) window->turn = turns_;
        windows_.remove(window);
        windows_.addElement(window);
        screens = window->getSysView();
    } else {
        const auto own = std::ranges::find_if(below, [this](const auto& one) { return !windowOf(one); });
        if (own != below.end()) screens = *own;
    }
    if (window && std::exchange(window->isOutdated, false)) {
        auto* event = new ExecuteScriptEvent(newString("script:closesrv?id=" + window->appId->str()));
        event->param = newString(ExecuteScriptEvent::ComesToFront);
        EventManager::postEvent(ModuleLogic, event);
    }
    if (!screen || !screens || screen->rootViewController() == screens) return;
    std::erase(below, screens);
    below.push_back(screen->rootViewController());
    screen->setRootViewController(screens);
    if (window) window->showAwaited();
    RunLoop::main().callAfter(0, this, [this] { followFront(); });
}

void WinManagerModule::followFront() {
    for (const Untold& one : std::exchange(untold_, {})) tellWhen(one);
    ProgressManager::getInstance()->followScreen();
}

JRef<Window*> WinManagerModule::openWindow(const JRef<String*>& appId, bool inFront,
                                           const JRef<Object*>& askedOver) {
    Window::createAppInfoTable(appId);  // the window reads it
    JRef<Window*> window = new Window(appId);
    if (inFront) {
        bringToFront(window);
    } else {
        windows_.insert(window, 0);
        auto& below = Global::getGlobal()->savedRootControllers;
        auto place = below.begin();
        const auto* seen = dynamic_cast<const Seen*>(askedOver.get());
        if (seen && !seen->isBehind) {
            place = std::ranges::find_if(
                below, [&](const auto& screens) { return windowOf(screens) == seen->app.get(); });
            if (place != below.end()) ++place;
        }
        below.insert(place, window->getSysView());
    }
    return window;
}

JRef<HtmlPage*> WinManagerModule::askerOf(const HttpReqInfo& request) const {
    if (!isEmpty(request.pageUrl)) return findPage(request.pageUrl);
    // An Ajax knows its page itself, as the managers of scripts do.
    const auto* script = dynamic_cast<const JSCtrlValue*>(request.formView.get());
    return script ? script->getWindow() : request.page.get();
}

JRef<Object*> WinManagerModule::seenNow(const HttpReqInfo* request) const {
    const JRef<HtmlPage*> asker = request ? askerOf(*request) : nullptr;
    const bool isOfPage = request && !isEmpty(request->pageUrl);
    const JRef<Window*> app = asker      ? JRef<Window*>(asker->window.get())
                              : isOfPage ? findWindow(request->appId)
                                         : nullptr;
    const JRef<Seen*> seen = new Seen();
    seen->isBehind = app && front_ != app.get();
    seen->app = seen->isBehind ? app.get() : front_.get();
    seen->turns = seen->isBehind ? app->turn : turns_;
    return seen;
}

bool WinManagerModule::isAskedInFront(const JRef<String*>& pageId, const JRef<String*>& appId,
                                      const JRef<Object*>& askedOver) const {
    if (std::ranges::any_of(leadsOn_, [&pageId](const auto& one) { return one->equals(pageId); }))
        return true;
    const auto* seen = dynamic_cast<const Seen*>(askedOver.get());
    JRef<Window*> app;
    if (const JRef<HtmlPage*> page = findPage(pageId))
        app = page->window.get();
    else if (!isEmpty(pageId))  // it may have asked for something of another app, such as its package
        app = seen && !pageId->equals(appId) ? JRef<Window*>(seen->app.get()) : findWindow(appId);
    if (app) return front_ == app.get();
    // A message, an address, a tap in the client's own screens, or a page that has gone with its app.
    const bool isAtHome = !front_ || front_->appId->equals(HomeAppId);
    return !seen || isAtHome || front_ == seen->app.get() || front_->turn <= seen->turns ||
           front_->appId->equals(appId);
}

void WinManagerModule::tellWhereAsked(const JRef<HttpReqInfo*>& request, std::function<void()> tell) {
    const auto isThere = [this, request] {
        return isAskedInFront(request->pageUrl, request->appId, request->askedOver);
    };
    tellWhen({request->appId, isThere, std::move(tell), request});
}

void WinManagerModule::tellInApp(const JRef<String*>& appId, std::function<void()> tell) {
    const auto isThere = [this, appId] { return front_ && front_->appId->equals(appId); };
    tellWhen({appId, isThere, std::move(tell)});
}

void WinManagerModule::forgetUntold() {
    untold_.clear();
}

void WinManagerModule::forgetAwaited(const JRef<String*>& appId) {
    Http::getInstance()->appStartsAnew(appId);
    std::erase_if(untold_, [&appId](const Untold& one) {
        return one.request && one.request->isAwaited() && one.appId->equals(appId);
    });
}

void WinManagerModule::tellWhen(Untold one) {
    one.isThere() ? one.tell() : untold_.push_back(std::move(one));
}

bool WinManagerModule::isAskerLeft(const HttpReqInfo& request) const {
    const bool isOfPage = !isEmpty(request.pageUrl) && request.requestType != RequestGetApp;
    if (!isOfPage && request.requestType != RequestDownload)
        return !isAskedInFront(request.pageUrl, request.appId, request.askedOver);
    const JRef<Window*> app = findWindow(request.appId);
    return app ? !app->isInFront() : request.isAppClosed && front_;
}

std::vector<JRef<Window*>> WinManagerModule::comeOver(const JRef<Window*>& app) const {
    std::vector<JRef<Window*>> found;
    const auto& below = Global::getGlobal()->savedRootControllers;
    auto place = std::ranges::find_if(below, [&](const auto& one) { return windowOf(one) == app; });
    while (place != below.end() && ++place != below.end()) {
        const JRef<Window*> next = windowOf(*place);
        if (!next || next->turn) break;
        found.push_back(next);
    }
    return found;
}

bool WinManagerModule::leadBackFrom(HtmlPage& page) {
    const JRef<Object*> from = page.state<Visit>().from;
    const JRef<HtmlPage*> next = front_->pageAt(front_->getActivePageIndex());
    const auto* seen = dynamic_cast<const Seen*>(from.get());
    if (!seen || next->state<Visit>().from == from || seen->app.isGone()) return false;
    JRef<Window*> before = seen->app.get();
    if (before && indexOf(*before) < 0) return false;
    const std::vector<JRef<Window*>> awaited = comeOver(before);
    const std::shared_ptr<UIViewController> left = front_->getSysView();
    setFront(before);
    // The app that is left lies where it did before the visit.
    auto& below = Global::getGlobal()->savedRootControllers;
    if (std::erase(below, left) > 0)
        below.insert(
            std::ranges::find_first_of(below, seen->over,
                                       [](const auto& one, const auto& over) { return one == over.lock(); }),
            left);
    for (const JRef<Window*>& app : awaited) setFront(before = app);
    if (before) before->startSeen();
    leadOnFrom(page);
    // Whoever has gone on working in that app isn't disturbed by a late answer.
    const auto forget = [this, closed = leadsOn_.front()] {
        if (!leadsOn_.empty() && leadsOn_.front() == closed) leadsOn_.clear();
    };
    if (before) RunLoop::main().callAfter(1, before.get(), forget);
    return true;
}

bool WinManagerModule::isOnVisit(const HtmlPage& page) {
    const auto* visit = page.findState<Visit>();
    return visit && visit->from;
}

void WinManagerModule::joinVisit(HtmlPage& page, HtmlPage& other) {
    page.state<Visit>() = other.state<Visit>();
}

void WinManagerModule::leadOnFrom(HtmlPage& page) {
    leadsOn_.clear();
    page.findMember([this](const HtmlPage& one) {
        leadsOn_.push_back(one.uniqueId);
        return false;
    });
    // It may ask in the name of the page that it answers.
    const auto* alert = dynamic_cast<const AlertPage*>(&page);
    if (alert && !isEmpty(alert->askerId)) leadsOn_.push_back(alert->askerId);
}

void WinManagerModule::bringToFront(const JRef<Window*>& window) {
    if (front_ == window.get()) return;
    if (window) window->turn = ++turns_;
    setFront(window);
}

void WinManagerModule::keepTexts(const JRef<String*>& appId, const JRef<HashMap*>& texts) {
    textsToCome_[appId->str()] = texts;
}

bool WinManagerModule::switchToApp(const JRef<String*>& appId) {
    const JRef<Window*> window = findWindow(appId);
    if (!window) return false;
    if (front_ == window.get()) return true;
    bringToFront(window);
    // Now it is this app that the user wants to see, whatever had brought its pages to the front.
    for (int i = 0; i < window->pages->length(); i++) window->pageAt(i)->state<Visit>() = {};
    window->startSeen();
    return true;
}

int WinManagerModule::handleOpenPage(OpenPageEvent& event) {
    if (event.sysPageIndex != -1) return openSysPage(event.sysPageIndex);
    const bool inFront = isAskedInFront(event.referrerId, event.appId, event.askedOver);
    JRef<Window*> window = findWindow(event.appId);
    const JRef<HtmlPage*> below = window ? window->pageAt(window->getActivePageIndex()) : nullptr;
    const bool isAwaited =
        inFront && !isEmpty(awaitedVisit_.askerId) && awaitedVisit_.askerId->equals(event.referrerId);
    // What was seen before this event, or the link that it follows, has brought the app to the front.
    JRef<Object*> cameFrom;
    if (!window) {
        window = openWindow(event.appId, inFront, event.askedOver);
    } else if (inFront && front_ != window.get()) {
        const JRef<Seen*> seen = jrefCast<Seen*>(seenNow());
        const auto& below = Global::getGlobal()->savedRootControllers;
        seen->over.assign(std::ranges::find(below, window->getSysView()), below.end());
        cameFrom = seen;
        bringToFront(window);
    } else if (isAwaited) {
        cameFrom = awaitedVisit_.cameFrom;
    }
    const auto kept = textsToCome_.extract(event.appId->str());
    const JRef<HashMap*> texts = event.sessions || kept.empty() ? event.sessions : kept.mapped();
    if (texts) window->takeTexts(texts);
    window->handleOpenPageEvent(event);
    // None once the new page's scripts have closed all.
    const JRef<HtmlPage*> top = window->pageAt(window->getActivePageIndex());
    if (cameFrom && top == below) {
        window->startSeen();  // what the event leads to may be no page, or never come
        // After a refusal's login the user goes on in the app: he hadn't asked for that from elsewhere.
        if (event.askedOver) awaitedVisit_ = {event.referrerId, cameFrom};
    } else if (isAwaited && top && top->centred) {
        awaitedVisit_.askerId = top->uniqueId;  // "OK" may lead on, which is to be seen here
    } else if (cameFrom && top) {
        top->state<Visit>().from = cameFrom;
    }
    // An app that has nothing to show doesn't keep the screen of the one below.
    if (window->pages->isEmpty() && windows_.length() > 1) {
        keepTexts(event.appId, window->openedFor);  // it may lead on to one that has
        closeApplication(window->appId);
    }
    return 0;
}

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

bool WinManagerModule::closeFloatingPage(const JRef<String*>& pageId) {
    JRef<HtmlPage*> closed;
    for (int i = 0; i < popPages_.length() && !closed; i++)
        if (popPages_.at<HtmlPage*>(i)->uniqueId->equals(pageId)) closed = popPages_.at<HtmlPage*>(i);
    if (!closed) return false;
    closed->onStop();
    closed->onDestory();
    popPages_.remove(closed);

    if (!popPages_.isEmpty()) return true;
    const TypedInto typedInto = std::exchange(typedInto_, {});
    const bool goesOn = typeOnInScreen(typedInto);
    const HtmlPage* owner = typedInto.control && !goesOn ? typedInto.control->getPage() : nullptr;
    if (owner && owner->getHostWindow()) owner->getHostWindow()->typedInto = typedInto;
    const auto top = getTopViewControllerWithinAllChildsIncludeSelf();
    auto* const screen = dynamic_cast<BaseViewController*>(top.get());
    if (!screen) return true;  // its answer has brought up another one
    if (const JRef<HtmlPage*> page = getActivePage()) page->onResume(false);
    screen->typeOn();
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
    if (window->pageAt(lowest)->isSeenThrough()) window->resizePageByIndex(lowest - 1);
    for (int i = lowest; i < window->pages->length(); i++)
        JRef<HtmlPage*>(window->pageAt(i))->resetPageSize(width, height, landscape);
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
