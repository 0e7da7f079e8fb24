#include "view/progress/ProgressManager.h"

#include <cstdio>

#include "conn/ConnectDelegate.h"
#include "conn/Http.h"
#include "event/CallbackEvent.h"
#include "event/EventManager.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/Network.h"
#include "platform/dialogs/ProgressIndicator.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/loop/NSThread.h"
#include "platform/screens/UIViewController.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr NSTimeInterval TipTime = 2;
constexpr char Success[] = "dialog_operation_success.png";
constexpr char Failure[] = "dialog_operation_fail.png";
constexpr char NothingYet[] = "0.00 ％";

// Boxes that no request's record asks for.
constexpr int KindUninstalling = 9;
constexpr int KindOfScripts = 15;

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
    const bool ends = progress->kind == ProgressEnded || progress->kind == ProgressInterrupted;
    // An interrupt names the request that it has ended.
    const bool isOwn = !request || request->requestId == requestId_ ||
                       (request->requestType == RequestInterrupt && request->refId == requestId_);
    // A box goes with its own request, unless that one was dropped without a word.
    if (ends && !isOwn && (endsByItself() || Http::getInstance()->getInfoByRequestID(requestId_))) return;
    if (ends && request && doCancel_ && box_ && box_->window()) return;
    if (progress->kind == ProgressFileData) {
        if (isOwn) remove();  // the list of downloads tells of it from now on
        return;
    }
    requestId_ = request ? request->requestId : progress->requestId;
    request_ = request;
    kind_ = progress->kind;
    isBlocking_ = false;
    doCancel_ = nullptr;

    const std::string text = progress->text->str();
    switch (progress->kind) {
        case ProgressStarted:
        case ProgressDownloadStarted:
            return showConnectingDialog();
        case ProgressPackageData:
        case ProgressFormData:
            return showUpdatingDialogByValue(
                getUpdatingValueByCurrentValue(double(progress->currentSize), double(progress->totalSize)));
        case ProgressUnpack:
            return showZipArchiveDialog();
        case ProgressEnded:
        case ProgressInterrupted:
            return hiddenProgressDialog();
        case ProgressFailed:
            return showConnectFailDialog(request);
        case ProgressConnectingText:
            return showConnectingWithMsgDialog(text);
        case ProgressMessage:
            return showMessage(text);
        case ProgressSuccess:
            return showMessageWithImg(text);
        case ProgressQuietStarted:
            return show(false);
        default:
            return;
    }
}

// ---- The box

std::shared_ptr<UIView> ProgressManager::getHostView() const {
    const WinManagerModule* windows = WinManagerModule::instance();
    const auto screen = windows ? windows->getTopViewControllerWithinAllChildsIncludeSelf() : nullptr;
    return screen ? screen->view() : nullptr;
}

void ProgressManager::put(const Look& look) {
    RunLoop::main().cancel(std::exchange(hideCall_, 0));
    const auto host = getHostView();
    if (!host) return;
    const bool isNew = !box_;
    if (isNew) {
        const auto box = std::make_shared<Box>(host->bounds());
        // The box may outlast this: it fades, and screens close last when the client ends.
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
    if (isNew) box_->show(true);
    box_->setLetsTouchesThrough(false);
    text_ = look.text;
    box_->setLabelText(look.text);
    box_->setPicture(look.picture, look.hasWheel);
    if (look.cancel == Look::Stays)
        box_->setCancelled({});
    else
        box_->setCancelled([this] { cancelled(); }, look.cancel == Look::CancelsByTap
                                                        ? ProgressIndicator::Cancel::ByTap
                                                        : ProgressIndicator::Cancel::ByButton);
}

/// Tips, and the boxes before installing and removing, need no word of a request.
bool ProgressManager::endsByItself() const {
    return box_ && (hideCall_ || kind_ == ProgressUnpack || kind_ == KindUninstalling);
}

/// An app that has been installed or removed closes pages, and the word of it would go with them. Boxes of
/// requests do go: their page may have dropped the request.
void ProgressManager::followScreen() {
    const auto host = getHostView();
    if (!box_ || box_->window() || !host || !endsByItself()) return;
    box_->removeFromSuperview();
    box_->setFrame(host->bounds());
    host->addSubview(box_);
}

void ProgressManager::putTip(const Look& look) {
    put(look);
    if (box_) box_->setLetsTouchesThrough(true);  // what only tells holds nobody up
    hideCall_ = RunLoop::main().callAfter(TipTime, this, [this] { remove(); });
}

void ProgressManager::remove() {
    doCancel_ = nullptr;
    RunLoop::main().cancel(std::exchange(hideCall_, 0));
    text_.clear();
    request_ = nullptr;
    if (box_) std::exchange(box_, nullptr)->hide(true);
}

void ProgressManager::hiddenProgressDialog() {
    switch (kind_) {
        case ProgressStarted:
        case ProgressPackageData:
        case ProgressFormData:
        case ProgressConnectingText:
            return;
        default:
            remove();
    }
}

void ProgressManager::setCancelModult(Module* module) {
    setFromObject(this, [module] {
        CallbackEvent event;
        event.texts[0] = newString("hudWasCancel");
        module->handleEvent(event);
    });
}

void ProgressManager::setFromObject(RunLoop::Target owner, std::function<void()> doCancel) {
    doCancel_ = [owner, doCancel = std::move(doCancel)] {
        if (owner) doCancel();
    };
}

void ProgressManager::cancelled() {
    if (isBlocking_) return;
    if (const auto doCancel = std::exchange(doCancel_, nullptr)) {
        kind_ = ProgressInterrupted;
        remove();
        return doCancel();
    }
    switch (kind_) {
        case ProgressStarted:
        case ProgressPackageData:
        case ProgressFormData:
        case ProgressConnectingText:
        case ProgressInterrupted:
        case KindOfScripts:
            break;
        case ProgressDownloadStarted:
            return remove();  // the download itself goes on
        default:
            return;
    }
    // The box stays until the connection layer has ended the request.
    auto* event = new HttpReqEvent(Global::getGlobal()->getCurrentAppId(), RequestInterrupt);
    event->background = true;
    event->refId = requestId_;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

// ---- Boxes that stay

void ProgressManager::showConnectingDialog() {
    put({.text = "", .cancel = Look::CancelsByButton});
}

void ProgressManager::showUpdatingDialogByValue(const std::string& text) {
    // A new request begins at nothing while the box still tells of the one before.
    put({.text = text == NothingYet && !text_.empty() ? text_ : text, .cancel = Look::CancelsByButton});
}

void ProgressManager::setMessage(const std::string& text) {
    text_ = text;
    if (box_) box_->setLabelText(text);
}

void ProgressManager::setMessage(const std::string& text, bool allowCancel) {
    kind_ = KindOfScripts;
    put({.text = text, .cancel = allowCancel ? Look::CancelsByButton : Look::Stays});
}

void ProgressManager::show(bool isBlocking) {
    kind_ = KindOfScripts;
    isBlocking_ = isBlocking;
    put({.text = text_, .cancel = isBlocking ? Look::Stays : Look::CancelsByButton});
    RunLoop::main().cancel(std::exchange(timeOutCall_, 0));  // each box has its full time
    if (timeOut_ > 0)
        timeOutCall_ = RunLoop::main().callAfter(timeOut_, this, [this] { timeOutForHidden(); });
}

void ProgressManager::timeOutForHidden() {
    timeOut_ = 0;
    const ScriptFunction function = std::exchange(onTimeoutCallback_, ScriptFunction());
    if (function)
        function.call();
    else if (kind_ == KindOfScripts && !endsByItself())  // else another box has taken its place
        hiddenProgressDialog();
}

void ProgressManager::showBombTip() {
    kind_ = KindOfScripts;
    isBlocking_ = true;
    put({.text = textOf("core.wiping")});
}

// ---- Boxes that go by themselves

void ProgressManager::showConnectingWithMsgDialog(const std::string& text) {
    putTip({.text = text, .cancel = Look::CancelsByButton});
}

void ProgressManager::showMessage(const std::string& text) {
    putTip({.text = text, .hasWheel = false, .cancel = Look::CancelsByTap});
}

void ProgressManager::showMessageWithImg(const std::string& text) {
    putTip({.text = text, .picture = Success, .cancel = Look::CancelsByTap});
}

void ProgressManager::showCleanCacheDialog() {
    showMessageWithImg(textOf("dialog.box.successfully.cleans"));
}

void ProgressManager::showConnectFailDialog() {
    putTip({.text = textOf("dialog.box.connection.timeout"), .picture = Failure});
}

void ProgressManager::showConnectFailDialog(const JRef<HttpReqInfo*>& request) {
    const char* reason = request && request->foundNoRoom                ? "logic.noroom"
                         : Utils::getConnectionType() == ConnectionNone ? "common.localnetworkerr"
                                                                        : "dialog.box.connection.timeout";
    putTip({.text = textOf(reason), .picture = Failure, .cancel = Look::CancelsByTap});
}

// ---- Work behind a box

void ProgressManager::showZipArchiveDialog() {
    if (!request_) return;
    put({.text = textOf("dialog.box.unpacking")});
    // References are counted on the main thread: the worker gets the bare pointer, and the end of the work
    // holds the request.
    auto done = [self = WeakRef<ProgressManager>(this), request = request_] {
        if (self) self->installEnded(*request);
    };
    NSThread::detachNewThread(
        [request = request_.get(), done = std::function<void()>(std::move(done))]() mutable {
            request->processAppZipArchive();
            RunLoop::main().post(std::move(done));
        });
}

void ProgressManager::installEnded(const HttpReqInfo& request) {
    kind_ = ProgressSuccess;
    if (!request.isInstalled) return putTip({.text = textOf("logic.installfailed"), .picture = Failure});
    PropertyList app;
    app.set("appid", request.appId->str());
    NSNotificationCenter::defaultCenter().postNotificationName("applicationinstalledfinished", app);
    showMessageWithImg(
        textOf(request.nativeUrl ? "dialog.box.successful.download" : "dialog.box.successful.installation"));
}

void ProgressManager::showUninstallDialog(const std::function<bool()>& remove) {
    kind_ = KindUninstalling;
    put({.text = textOf("dialog.box.uninstalling")});
    // On the next turn, so that the box is seen first.
    RunLoop::main().callAfter(0, this, [this, remove] {
        const bool removed = remove();
        kind_ = KindUninstalling;
        if (removed)
            putTip({.text = textOf("dialog.box.successful.uninstallation"), .picture = Success});
        else
            putTip({.text = textOf("logic.removefailed"), .picture = Failure});
    });
}
