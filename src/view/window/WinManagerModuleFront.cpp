// What is in front: an app or the client's own screens, what an event brings there and what is seen again
// behind it, and what has to wait until the user is back.
#include "conn/Http.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/AlertPage.h"
#include "html/css/ThemeInfo.h"
#include "html/js/dom/JSCtrlValue.h"
#include "os/global/Global.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/UIWindow.h"
#include "view/progress/ProgressManager.h"
#include "view/screens/KestNavigationControllerViewController.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"
#include "view/window/WinManagerModule.h"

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

JRef<HtmlPage*> WinManagerModule::askerOf(const RequestFields& request) const {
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
    tellWhen({appId, isThere, std::move(tell), nullptr});
}

void WinManagerModule::appClosed(const JRef<String*>& appId) {
    std::erase_if(untold_, [&appId](const Untold& one) {
        if (!one.appId->equals(appId)) return false;
        if (one.request) one.request->isAppClosed = true;
        return !one.request;
    });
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
        const JRef<HtmlPage*> asker = findPage(event.referrerId);
        const auto* seen = dynamic_cast<const Seen*>(event.askedOver.get());
        const WeakRef<Window> opener = asker ? asker->window : seen ? seen->app : front_;
        window = openWindow(event.appId, inFront, event.askedOver);
        window->opener = opener;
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
