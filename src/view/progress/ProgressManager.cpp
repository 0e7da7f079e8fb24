#include "view/progress/ProgressManager.h"

#include <algorithm>
#include <cstdio>

#include "conn/ConnectDelegate.h"
#include "conn/Http.h"
#include "event/CallbackEvent.h"
#include "event/EventManager.h"
#include "os/global/ResMng.h"
#include "os/net/Network.h"
#include "platform/dialogs/ProgressIndicator.h"
#include "platform/screens/UIViewController.h"
#include "view/progress/ScreenWithPanels.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr NSTimeInterval TipTime = 2;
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
    const int owner = request ? request->requestId : Client;
    const std::string text = progress->text->str();
    switch (progress->kind) {
        case ProgressStarted:
        case ProgressQuietStarted:
            return showConnectingDialog(owner);
        case ProgressDownloadStarted:
            return showConnectingDialog(owner, [] {});  // the download itself goes on
        case ProgressPackageData:
        case ProgressFormData:
            return showUpdatingDialogByValue(
                owner,
                getUpdatingValueByCurrentValue(double(progress->currentSize), double(progress->totalSize)));
        case ProgressUnpack:
            return showZipArchiveDialog(owner);
        case ProgressFileData:  // the list of downloads tells of it from now on
        case ProgressEnded:
        case ProgressInterrupted:
            return leave(owner);
        case ProgressFailed:
            leave(owner);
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

void ProgressManager::refresh() {
    const auto host = getHostView();
    if (entries_.empty() || !host) {
        if (box_) box_->hide(true);
        return;
    }
    if (!box_) {
        const auto box = std::make_shared<Box>(host->bounds());
        // The box may outlast this: it fades, and screens close last when the client ends. What runs goes on
        // when a page closes, and is told of over the next one.
        box->screenClosed = [manager = WeakRef<ProgressManager>(this)] {
            ProgressManager* one = manager.get();
            if (one) RunLoop::main().callAfter(0, one, [one] { one->followScreen(); });
        };
        box_ = box;
    }
    if (box_->superview() != host.get()) {
        box_->removeFromSuperview();
        box_->setFrame(host->bounds());
        host->addSubview(box_);
    }
    box_->show(true);
    const auto* screen = dynamic_cast<const ScreenWithPanels*>(topScreen().get());
    box_->setArea(screen ? screen->panelInUse() : CGRect());
    const Entry& top = entries_.back();
    // A word about what is over holds nobody up.
    box_->setLetsTouchesThrough(top.owner == Tip);
    box_->setLabelText(top.text);
    box_->setPicture(top.picture, top.hasWheel);
    if (top.cancel == Entry::Stays)
        box_->setCancelled({});
    else
        box_->setCancelled([this] { cancelled(); }, top.cancel == Entry::CancelsByTap
                                                        ? ProgressIndicator::Cancel::ByTap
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

void ProgressManager::cancelled() {
    if (entries_.empty()) return;
    const Entry top = entries_.back();
    const JRef<HttpReqInfo*> request = Http::getInstance()->getInfoByRequestID(top.owner);
    if (top.doCancel || !request) {
        leave(top.owner);
        if (top.doCancel) top.doCancel();
        return;
    }
    // The box stays until the connection layer has ended the request.
    auto* event = new HttpReqEvent(request->appId, RequestInterrupt);
    event->background = true;
    event->refId = top.owner;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

// ---- Boxes that stay

void ProgressManager::showConnectingDialog(int owner, const std::function<void()>& doCancel) {
    put({.owner = owner, .cancel = Entry::CancelsByButton, .doCancel = doCancel});
}

void ProgressManager::showUpdatingDialogByValue(int owner, const std::string& text) {
    put({.owner = owner, .text = text, .cancel = Entry::CancelsByButton});
}

void ProgressManager::showZipArchiveDialog(int owner) {
    put({.owner = owner, .text = textOf("dialog.box.unpacking")});
}

void ProgressManager::setMessage(const std::string& text) {
    scriptText_ = text;
    if (entries_.empty()) return;
    entries_.back().text = text;
    refresh();
}

void ProgressManager::setMessage(const std::string& text, bool allowCancel) {
    put({.owner = Script, .text = text, .cancel = allowCancel ? Entry::CancelsByButton : Entry::Stays});
}

void ProgressManager::show(bool isBlocking) {
    setMessage(scriptText_, !isBlocking);
    RunLoop::main().cancel(std::exchange(timeOutCall_, 0));  // each box has its full time
    if (timeOut_ > 0)
        timeOutCall_ = RunLoop::main().callAfter(timeOut_, this, [this] { timeOutForHidden(); });
}

void ProgressManager::hiddenProgressDialog() {
    scriptText_.clear();
    leave(Script);
}

void ProgressManager::timeOutForHidden() {
    timeOut_ = 0;
    const ScriptFunction function = std::exchange(onTimeoutCallback_, ScriptFunction());
    if (function)
        function.call();
    else
        hiddenProgressDialog();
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
    // On the next turn, so that the box is seen first.
    RunLoop::main().callAfter(0, this, [this, remove] {
        const bool removed = remove();
        leave(Removal);
        if (removed)
            putTip({.text = textOf("dialog.box.successful.uninstallation"), .picture = Success});
        else
            putTip({.text = textOf("logic.removefailed"), .picture = Failure});
    });
}
