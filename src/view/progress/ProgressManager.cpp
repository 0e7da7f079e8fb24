#include "view/progress/ProgressManager.h"

#include <algorithm>
#include <cstdio>

#include "conn/ConnectDelegate.h"
#include "conn/Http.h"
#include "event/CallbackEvent.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/PageGuests.h"
#include "os/global/ResMng.h"
#include "os/net/Network.h"
#include "platform/dialogs/ProgressIndicator.h"
#include "view/progress/ScreenWithPanels.h"
#include "view/screens/BaseViewController.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr NSTimeInterval TipTime = 2;
constexpr NSTimeInterval TimeToBeSeen = 0.2;  // of a box that tells of quick work
constexpr NSTimeInterval LongestBlock = 60;   // twice as long as requests wait for an answer
constexpr char Success[] = "dialog_operation_success.png";
constexpr char Failure[] = "dialog_operation_fail.png";
constexpr char NothingYet[] = "0.00 ％";

std::unique_ptr<ProgressManager> instance;

std::string textOf(const char* key) {
    return ResMng::getResVal(std::string(key));
}

/// Tells when the screen that it lies over has closed.
class Box : public ProgressIndicator {
  public:
    using ProgressIndicator::ProgressIndicator;
    std::function<void()> screenClosed;

  private:
    void didMoveToWindow() override {
        ProgressIndicator::didMoveToWindow();
        if (!window() && screenClosed) screenClosed();
    }
};

}  // namespace

ProgressManager* ProgressManager::getInstance() {
    if (!instance) instance = std::make_unique<ProgressManager>();
    return instance.get();
}

void ProgressManager::releaseInstance() {
    instance.reset();
}

std::string ProgressManager::getUpdatingValueByCurrentValue(double current, double total) {
    char text[32];
    std::snprintf(text, sizeof text, "%0.2f ％", total > 0 ? std::min(current, total) / total * 100 : 0.0);
    return text;
}

void ProgressManager::showProgressDialogByProgressInfo(const JRef<HttpResponseProgressInfo*>& progress,
                                                       const JRef<HttpReqInfo*>& request) {
    Entry entry = entryOf(request);
    entry.cancel = Entry::CancelsByButton;
    const std::string text = progress->text->str();
    switch (progress->kind) {
        case ProgressStarted:
        case ProgressQuietStarted:
            return put(entry);
        case ProgressDownloadStarted:
            entry.doCancel = [] {};  // the download itself goes on
            return put(entry);
        case ProgressPackageData:
        case ProgressFormData:
            entry.text =
                getUpdatingValueByCurrentValue(double(progress->currentSize), double(progress->totalSize));
            return put(entry);
        case ProgressUnpack:
            entry.text = textOf("dialog.box.unpacking");
            entry.cancel = Entry::Stays;
            return put(entry);
        case ProgressFileData:  // the list of downloads tells of it from now on
        case ProgressEnded:
        case ProgressInterrupted:
            if (request && request->isFollowedLink()) letUserLeave();  // no script hears of its end
            return leave(entry.owner);
        case ProgressFailed:
            leave(entry.owner);
            if (text.empty()) return showConnectFailDialog(request);
            return putTip({.text = text, .picture = Failure});
        case ProgressConnectingText:
            return showConnectingWithMsgDialog(text);
        case ProgressMessage:
            return showMessage(text);
        case ProgressSuccess:
            return showMessageWithImg(text);
        default:
            return;
    }
}

// ---- The list

ProgressManager::Entry ProgressManager::entryOf(const JRef<HttpReqInfo*>& request) {
    if (!request) return {};
    // A package is awaited in the whole app that has asked, whichever page of it is on top.
    if (request->requestType == RequestGetApp) return {.owner = request->requestId, .request = request};
    const bool isForPage = request->requestType == RequestUrl,
               isDownload = request->requestType == RequestDownload;
    const WinManagerModule* windows = WinManagerModule::instance();
    const JRef<HtmlPage*> page = windows ? windows->askerOf(*request) : nullptr;
    const bool knowsPage = isEmpty(request->pageUrl);  // and not only its id
    if (page && knowsPage) return {.owner = request->requestId, .page = page.get(), .pageId = page->uniqueId};
    // A form whose page has closed at once isn't told of elsewhere: cancelling there would drop it.
    const bool isOfPage = !knowsPage && (request->hadCaller || page);
    return {.owner = request->requestId,
            .pageId = isOfPage ? request->pageUrl : nullptr,
            .request = isForPage || isDownload ? request : nullptr};
}

ProgressManager::Entry* ProgressManager::find(int owner) {
    const auto entry = std::ranges::find(entries_, owner, &Entry::owner);
    return entry == entries_.end() ? nullptr : &*entry;
}

void ProgressManager::put(const Entry& entry) {
    Entry* known = find(entry.owner);
    if (!known) {
        entries_.push_back(entry);
    } else {
        // Nothing is known yet of a part that follows another: the last value stays.
        const std::string text = entry.text == NothingYet && !known->text.empty() ? known->text : entry.text;
        *known = entry;
        known->text = text;
    }
    refresh();
}

void ProgressManager::putTip(Entry entry) {
    entry.owner = Tip;
    if (hostOf(entry) != getHostView()) entry.cancel = Entry::Stays;  // a finger is meant for that screen
    std::erase_if(entries_, [](const Entry& old) { return old.owner == Tip; });
    put(entry);
    RunLoop::main().cancel(tipCall_);
    tipCall_ = RunLoop::main().callAfter(TipTime, this, [this] { leave(Tip); });
}

void ProgressManager::leave(int owner) {
    if (std::erase_if(entries_, [owner](const Entry& entry) { return entry.owner == owner; })) refresh();
}

static std::shared_ptr<UIViewController> topScreen() {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows ? windows->getTopViewControllerWithinAllChildsIncludeSelf() : nullptr;
}

std::shared_ptr<UIView> ProgressManager::getHostView() const {
    const auto screen = topScreen();
    return screen ? screen->view() : nullptr;
}

std::shared_ptr<UIView> ProgressManager::hostOf(const Entry& entry) const {
    const auto screenOf = [](const JRef<HtmlPage*>& page) {
        return page && page->getHostWindow() ? page->getHostWindow()->view() : nullptr;
    };
    const WinManagerModule* windows = WinManagerModule::instance();
    if (entry.pageId) {
        JRef<HtmlPage*> page = entry.page.get();  // one of a group can't be found while it loads
        if (!page && windows) page = windows->findPage(entry.pageId);
        if (const auto screen = screenOf(page)) return screen;
        if (!entry.request) return nullptr;
    }
    // A word that goes by itself would be missed behind a camera or the like.
    const auto screens = entry.owner == Tip && windows ? windows->getNavigationController() : nullptr;
    if (screens && screens->presentedViewController())
        return screens->topmostPresentedViewController()->view();
    // What a page that has closed had asked for waits with its app, not over another one.
    const JRef<HttpReqInfo*>& request = entry.request;
    const bool isAskerKnown =
        request && (request->requestType != RequestDownload || !isEmpty(request->pageUrl));
    if (!isAskerKnown || !windows || !windows->isAskerLeft(*request)) return getHostView();
    const JRef<Window*> app = windows->findWindow(request->appId);
    return app ? screenOf(app->getActivePage()) : nullptr;
}

bool ProgressManager::isShow() const {
    return std::ranges::none_of(entries_, [this](const Entry& entry) {
        const auto host = hostOf(entry);
        return host && host->window();
    });
}

void ProgressManager::setHidden(bool isHidden) {
    for (const auto& box : boxes_) box->setHidden(isHidden);
}

void ProgressManager::refresh() {
    std::vector<std::pair<std::shared_ptr<UIView>, Entry>> latest;
    for (const Entry& entry : entries_) {
        const auto host = hostOf(entry);
        if (!host) continue;
        const auto covered = std::erase_if(latest, [&host](const auto& one) { return one.first == host; });
        latest.emplace_back(host, entry);
        latest.back().second.isAlone = covered == 0;
    }
    for (const auto& box : std::vector(boxes_))
        if (std::ranges::none_of(latest,
                                 [&](const auto& one) { return one.first.get() == box->superview(); }))
            box->hide(true);
    for (const auto& [host, entry] : latest) show(entry, host);
}

void ProgressManager::show(const Entry& entry, const std::shared_ptr<UIView>& host) {
    std::erase_if(boxes_, [](const auto& old) { return !old->superview(); });
    const auto known =
        std::ranges::find(boxes_, host.get(), [](const auto& one) { return one->superview(); });
    std::shared_ptr<ProgressIndicator> box = known == boxes_.end() ? nullptr : *known;
    if (!box) {
        const auto made = std::make_shared<Box>(host->bounds());
        // The box may outlast this: it fades, and screens close last when the client ends. What runs goes on
        // when its screen closes, and may be told of over the next one.
        made->screenClosed = [manager = WeakRef<ProgressManager>(this)] {
            ProgressManager* one = manager.get();
            if (one) RunLoop::main().callAfter(0, one, [one] { one->followScreen(); });
        };
        boxes_.push_back(box = made);
        host->addSubview(box);
    }
    box->show(true);
    const auto screen = topScreen();
    const auto* panels = dynamic_cast<const ScreenWithPanels*>(screen.get());
    box->setArea(panels && screen->view() == host ? panels->panelInUse() : CGRect());
    // A word about what is over holds nobody up, but what still runs isn't to be asked for again.
    box->setLetsTouchesThrough(entry.owner == Tip && entry.isAlone);
    box->setLabelText(entry.text);
    box->setPicture(entry.picture, entry.hasWheel);
    if (entry.cancel == Entry::Stays)
        box->setCancelled({});
    else
        box->setCancelled([this, owner = entry.owner] { cancelled(owner); },
                          entry.cancel == Entry::CancelsByTap ? ProgressIndicator::Cancel::ByTap
                                                              : ProgressIndicator::Cancel::ByButton);
}

void ProgressManager::followScreen() {
    if (Entry* tip = find(Tip)) tip->cancel = Entry::Stays;  // it takes no taps from the new screen
    refresh();
}

void ProgressManager::setCancelModult(Module* module) {
    setFromObject(this, [module] {
        CallbackEvent event;
        event.texts[0] = newString("hudWasCancel");
        module->handleEvent(event);
    });
}

void ProgressManager::setFromObject(RunLoop::Target owner, std::function<void()> doCancel) {
    if (entries_.empty()) return;
    entries_.back().doCancel = [owner, doCancel = std::move(doCancel)] {
        if (owner) doCancel();
    };
}

void ProgressManager::cancelled(int owner) {
    const Entry* entry = find(owner);
    if (!entry) return;
    const std::function<void()> doCancel = entry->doCancel;
    const JRef<HttpReqInfo*> request = Http::getInstance()->getInfoByRequestID(owner);
    if (doCancel || !request) {
        leave(owner);
        if (doCancel) doCancel();
        return;
    }
    // The box stays until the connection layer has ended the request.
    auto* event = new HttpReqEvent(request->appId, RequestInterrupt);
    event->background = true;
    event->refId = owner;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

// ---- Boxes that stay

ProgressManager::ScriptBox& ProgressManager::boxOf(HtmlPage* page, ByScript kind) {
    std::erase_if(scriptBoxes_, [](const ScriptBox& box) { return box.page.isGone(); });
    const auto known = std::ranges::find_if(
        scriptBoxes_, [&](const ScriptBox& box) { return box.page == page && box.kind == kind; });
    return known == scriptBoxes_.end() ? scriptBoxes_.emplace_back(lastScripts_--, page, kind) : *known;
}

static bool isCovered(HtmlPage* page) {
    return page && page->window && !page->window->isSeen(*page);
}

/// Another app may be sending something, and leaves it to nobody else to end its box.
static bool areOfOneApp(HtmlPage* page, HtmlPage* other) {
    return !page || !other || page->window.get() == other->window.get();
}

void ProgressManager::setMessage(const std::string& text, HtmlPage* page, ByScript kind) {
    ScriptBox& own = boxOf(page, kind);
    own.text = text;
    if (Entry* shown = find(own.owner)) shown->text = text;  // seen again when a request's box has gone
    if (!entries_.empty() && !isCovered(page)) entries_.back().text = text;
    refresh();
}

void ProgressManager::show(bool isBlocking, HtmlPage* page, ByScript kind) {
    ScriptBox& own = boxOf(page, kind);
    scriptBoxes_.splice(scriptBoxes_.end(), scriptBoxes_,
                        std::ranges::find(scriptBoxes_, own.owner, &ScriptBox::owner));
    own.isAwaited = true;
    put({.owner = own.owner,
         .page = page,
         .pageId = page ? page->uniqueId : nullptr,
         .text = own.text,
         .cancel = isBlocking ? Entry::Stays : Entry::CancelsByButton});
    PageGuests::add(page, &own, [this, &own] { end(own); });
    RunLoop::main().cancelCallsFor(&own);  // each box has its full time
    if (own.timeOut > 0)
        RunLoop::main().callAfter(own.timeOut, &own, [this, &own] {
            if (find(own.owner)) timeOutForHidden(own);
        });
    // A script may forget its box, such as one that leads on to another page, and the user be locked in.
    RunLoop::main().callAfter(own.timeOut + LongestBlock, &own, [this, owner = own.owner] {
        if (Entry* forgotten = find(owner)) forgotten->cancel = Entry::CancelsByButton;
        refresh();
    });
}

void ProgressManager::letUserLeave() {
    for (const ScriptBox& box : scriptBoxes_)
        if (Entry* shown = find(box.owner)) shown->cancel = Entry::CancelsByButton;
    refresh();
}

void ProgressManager::hiddenProgressDialog(HtmlPage* page, ByScript kind) {
    ScriptBox& own = boxOf(page, kind);
    if (own.isAwaited) {
        end(own);
    } else {
        for (const ScriptBox& box : scriptBoxes_)
            if (box.kind == kind && areOfOneApp(page, box.page.get())) leave(box.owner);
    }
    // It may have meant that of another page, whose work it does.
    letUserLeave();
}

void ProgressManager::end(ScriptBox& own) {
    own.isAwaited = false;
    own.text.clear();
    leave(own.owner);
    // Who leads on to another page leaves it to that one to end the box.
    for (const ScriptBox& older : scriptBoxes_) {
        if (&older == &own) break;
        HtmlPage* const page = older.page.get();
        if (older.kind != own.kind || !areOfOneApp(own.page.get(), page) || !isCovered(page)) continue;
        // One that only another app covers is still in use: the user comes back to it.
        if (page->window->isInFront() || page->window->isLeftBehind(*page)) leave(older.owner);
    }
}

void ProgressManager::setTimeOutCallBackFun(const ScriptFunction& function, HtmlPage* page) {
    boxOf(page).onTimeout = function;
}

void ProgressManager::timeOutForHidden(ScriptBox& own) {
    own.timeOut = 0;
    const ScriptFunction function = std::exchange(own.onTimeout, ScriptFunction());
    if (function)
        function.call();
    else
        hiddenProgressDialog(own.page.get());
}

void ProgressManager::showBombTip() {
    put({.owner = Removal, .text = textOf("core.wiping")});
}

// ---- Boxes that go by themselves

void ProgressManager::showConnectingWithMsgDialog(const std::string& text) {
    putTip({.text = text, .cancel = Entry::CancelsByButton});
}

void ProgressManager::showMessage(const std::string& text) {
    putTip({.text = text, .hasWheel = false, .cancel = Entry::CancelsByTap});
}

void ProgressManager::showMessageWithImg(const std::string& text) {
    putTip({.text = text, .picture = Success, .cancel = Entry::CancelsByTap});
}

void ProgressManager::showCleanCacheDialog() {
    showMessageWithImg(textOf("dialog.box.successfully.cleans"));
}

void ProgressManager::showConnectFailDialog(const JRef<HttpReqInfo*>& request) {
    const char* reason = request && request->foundNoRoom                ? "logic.noroom"
                         : Utils::getConnectionType() == ConnectionNone ? "common.localnetworkerr"
                                                                        : "dialog.box.connection.timeout";
    putTip({.text = textOf(reason), .picture = Failure, .cancel = Entry::CancelsByTap});
}

// ---- Work behind a box

void ProgressManager::showUninstallDialog(const std::function<bool()>& remove) {
    put({.owner = Removal, .text = textOf("dialog.box.uninstalling")});
    RunLoop::main().callAfter(TimeToBeSeen, this, [this, remove] {
        const bool removed = remove();
        leave(Removal);
        if (removed)
            putTip({.text = textOf("dialog.box.successful.uninstallation"), .picture = Success});
        else
            putTip({.text = textOf("logic.removefailed"), .picture = Failure});
    });
}
