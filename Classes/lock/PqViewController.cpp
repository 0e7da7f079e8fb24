#include "Classes/lock/PqViewController.h"

#include "Classes/lock/PatternPanel.h"
#include "Classes/lock/PatternSkin.h"
#include "conn/Http.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/js/data/JSCacheValue.h"
#include "html/js/engine/JScript.h"
#include "markup/HtmlDocument.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/image/ImageExt.h"
#include "os/utils/Apps.h"
#include "os/utils/Colours.h"
#include "os/utils/Paths.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/UIScreen.h"
#include "platform/dialogs/UIActionSheet.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/loop/RunLoop.h"
#include "platform/notices/Notifications.h"
#include "platform/views/Display.h"
#include "platform/views/UIWindow.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr double SuccessDelay = 1.0;  // seconds in which the user sees that the pattern was right

std::weak_ptr<PqViewController> shown;

std::string textWithNumber(const char* key, int number) {
    std::string text = NSLocalizedString(key);
    const size_t at = text.find("%d");
    return at == std::string::npos ? text : text.replace(at, 2, std::to_string(number));
}

JRef<HtmlPage*> activePage() {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows ? windows->getActivePage() : nullptr;
}

std::shared_ptr<UIViewController> appScreens() {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows ? windows->getNavigationController() : nullptr;
}

bool appBearsOrientation() {
    const auto screens = appScreens();
    return !screens || (screens->topmostPresentedViewController()->supportedInterfaceOrientations() &
                        1u << Display::main().interfaceOrientation());
}

/// The address of the page for who has forgotten the pattern. A relative link goes by the page that the
/// app shows, whatever has come to the front meanwhile.
JRef<String*> forgetPage(const JRef<String*>& link, const JRef<String*>& appId) {
    const JRef<Window*> window = WinManagerModule::instance()->findWindow(appId);
    const JRef<HtmlPage*> page = window ? window->getActivePage() : nullptr;
    return page ? Utils::getAbsolutionPath(link, page.get()) : Utils::getAbsolutionPathByappid(link, appId);
}

/// The app that the link names, or else the guarded one: a page finds its scripts only in its own app.
JRef<String*> appOf(const std::string& link, const JRef<String*>& guarded) {
    const size_t end = link.find('}');
    if (!link.starts_with("res:{") || end == std::string::npos) return guarded;
    const JRef<String*> app = newString(link.substr(5, end - 5));
    return Utils::isAppExist(app) ? app : guarded;
}

/// Alerts and presented screens outlive the pages that they came from.
void closeWhatLiesOverPages() {
    WinManagerModule& windows = *WinManagerModule::instance();
    for (int i = windows.getPopPages().length() - 1; i >= 0; --i) {
        ClosePageEvent close;
        close.pageId = windows.getPopPages().at<HtmlPage*>(i)->uniqueId;
        windows.handleEvent(close);
    }
    UIAlertView::dismissAll();
    if (const auto screens = appScreens()) screens->dismissViewControllerAnimated(false);
}

/// Whoever gets past the lock without the pattern must find the user logged in nowhere: one lock guards all
/// open apps, and "Back" may lead to any of them.
void endSession(const JRef<String*>& appId) {
    Http::getInstance()->appClosed(appId, false);  // the other apps close
    Http::getInstance()->forgetUser();
    closeWhatLiesOverPages();
    WinManagerModule& windows = *WinManagerModule::instance();
    if (const JRef<Window*> window = isEmpty(appId) ? nullptr : windows.findWindow(appId)) {
        window->dropPages();
        window->reset();
    }
    std::vector<JRef<String*>> others;
    for (int i = 0; i < windows.getWindows().length(); ++i)
        if (const JRef<String*> id = windows.windowAt(i)->appId; !id->equals(appId) && !id->equals(HomeAppId))
            others.push_back(id);
    for (const JRef<String*>& id : others) {
        CloseApplicationEvent close(id);
        windows.handleEvent(close);
    }
    windows.forgetUntold();
    Notifications::shared().forgetWaiting();
}

}  // namespace

std::shared_ptr<PqViewController> PqViewController::getInstance() {
    const auto lock = shown.lock();
    return lock ? lock : std::make_shared<PqViewController>();
}

// ---- Coming and going

void PqViewController::show(bool isSet, const ScriptObject* callback) {
    const auto settings = PatternLockSettings::read();
    if (!settings || !settings->isOn || (!isSet && settings->pattern.empty())) return;
    const bool isShowing = window_ != nullptr;
    if (isShowing && isset_ && !isSet) {
        // Whoever has come back meanwhile proves himself before he may set a new pattern.
        const auto self = shared_from_this();
        closeself();
        return std::make_shared<PqViewController>()->show(isSet, callback);
    }
    // Else a page behind the lock could exchange the question for an offer to set a new pattern.
    if (isShowing && isSet != isset_) return;
    if (callback && *callback) callback_ = *callback, hasCallback_ = true;
    if (isShowing && !callback) askAnew();  // no page asks
    if (isShowing) return;

    settings_ = *settings;
    appId_ = Global::getGlobal()->getCurrentAppId();
    isset_ = isSet;
    state_ = isSet ? State::SetFirst : State::CheckFirst;
    triesLeft_ = settings_.tries;
    openself();
}

void PqViewController::openself() {
    const auto self = std::static_pointer_cast<PqViewController>(shared_from_this());
    shown = self;
    Global::getGlobal()->isPatternLockShowing = true;
    UIApplication& application = UIApplication::sharedApplication();
    application.endEditing();
    if (!shouldAutorotateToInterfaceOrientation(application.statusBarOrientation())) {
        turnedFrom_ = application.statusBarOrientation();
        Display::main().turnInterface(UIInterfaceOrientationPortrait);
    }
    const auto window = std::make_shared<UIWindow>(UIScreen::mainScreen().bounds());
    window_ = window;
    window->setWindowLevel(UIWindowLevelAlert + 1);
    window->setRootViewController(self);
    window->makeKeyAndVisible();
}

void PqViewController::closeself() {
    const auto self = shared_from_this();
    Global::getGlobal()->isPatternLockShowing = false;
    shown.reset();
    const auto window = std::exchange(window_, nullptr);
    if (!window) return;
    window->close();
    Display::main().turnWithDevice();
    if (turnedFrom_ && !appBearsOrientation()) Display::main().turnInterface(*turnedFrom_);
}

void PqViewController::viewDidLoad() {
    setTitle(NSLocalizedString("pattern.title"));
    panel_ = makeBody<PatternPanel>();
    panel_->grid->setDelegate(WeakRef<PqPasswordViewDelegate>(this));
    panel_->clearButton->setHidden(isset_);
    panel_->clearButton->addTarget(
        this, [this](UIControl&) { askToForget(); }, UIControlEventTouchUpInside);
    if (!isset_) hiddenNavigationBar();
    if (!isset_ && !settings_.logo.empty()) {
        const JRef<String*> appId = settings_.logoAppId.empty() ? appId_ : newString(settings_.logoAppId);
        const JRef<ImageExt*> logo =
            ImageExt::LoadImageFromFile(Utils::getAbsolutionPathByappid(newString(settings_.logo), appId));
        if (logo) panel_->logo->setImage(logo->getImage());
    }
    loadSkin();
    updateInfoLabel();
}

void PqViewController::loadSkin() {
    const PatternSkin skin;
    if (const unsigned colour = skin.colour("title-background-color", 0))
        getNavigationBar()->setBackground(toUIColor(colour), nullptr);
    if (const auto icon = skin.image("title-icon"))
        setLeftBarItemWithImage(icon, skin.image("title-clickicon"));
    if (!isset_) {
        panel_->background->setImage(skin.image("pattern-background-image"));
    } else if (const auto tile = skin.image("setting-background-image")) {
        panel_->setBackgroundColor(UIColor::colorWithPatternImage(tile));
    }
    tipcolor_ = toUIColor(skin.colour("tip-color", Palette::Text));
    tiperrorcolor_ = toUIColor(skin.colour("tip-error-color", Palette::Danger));
    panel_->clearButton->setTitleColor(toUIColor(skin.colour("forget-color", Palette::Accent)));
}

// ---- Patterns

void PqViewController::passwordView(const std::string& pattern) {
    if (!isset_) return checkPattern(pattern);
    if (std::ssize(pattern) >= settings_.fewestDots) return takeNewPattern(pattern);
    panel_->infoLabel->setText(textWithNumber("pattern.settooshort", settings_.fewestDots));
}

void PqViewController::takeNewPattern(const std::string& pattern) {
    const bool isConfirmed = state_ == State::SetConfirm && pattern == firstDrawing_;
    if (state_ != State::SetConfirm) {
        firstDrawing_ = pattern;
        state_ = State::SetConfirm;
    } else if (isConfirmed && PatternLockEditor(appId_).storeDrawnPattern(pattern)) {
        state_ = State::SetStored;
        succeedSoon();
    } else {
        state_ = State::SetDiffered;
    }
    updateInfoLabel();
    if (isConfirmed && state_ != State::SetStored)
        panel_->infoLabel->setText(NSLocalizedString("capture.notsaved"));
}

void PqViewController::checkPattern(const std::string& pattern) {
    if (!PatternLockSettings::isPattern(settings_.pattern))  // it couldn't be read when the lock came
        settings_.pattern = PatternLockSettings::read().value_or(settings_).pattern;
    if (pattern == settings_.pattern) {
        state_ = State::CheckFirst;
        succeedSoon();
    } else {
        // The first slip is always forgiven.
        if (--triesLeft_ <= 0 && state_ == State::CheckWrong) return clearPassword();
        panel_->grid->setIsError(true);
        state_ = State::CheckWrong;
    }
    updateInfoLabel();
}

void PqViewController::updateInfoLabel() {
    static constexpr const char* setTexts[] = {"pattern.sartset", "pattern.setpromt", "pattern.setfail",
                                               "pattern.setsuccess"};
    const bool isWrong = state_ == State::CheckWrong;
    UILabel& label = *panel_->infoLabel;
    if (isset_)
        label.setText(NSLocalizedString(setTexts[static_cast<int>(state_)]));
    else
        label.setText(isWrong ? textWithNumber("pattern.openfail", std::max(1, triesLeft_))
                              : settings_.prompt);
    label.setTextColor(isWrong || state_ == State::SetDiffered ? tiperrorcolor_ : tipcolor_);
}

// ---- Outcomes

void PqViewController::succeedSoon() {
    view()->setUserInteractionEnabled(false);
    success_ = RunLoop::main().callAfter(SuccessDelay, this, [this] { callbackfun(); });
}

void PqViewController::askAnew() {
    if (success_ == 0) return;
    RunLoop::main().cancel(std::exchange(success_, 0));
    triesLeft_ = settings_.tries;
    panel_->grid->resetTrackingState();
    view()->setUserInteractionEnabled(true);
}

void PqViewController::callbackfun() {
    if (!window_) return;
    const auto self = shared_from_this();
    closeself();  // first: the script may open the lock again, as one that changes the pattern does
    for (const auto& show : std::exchange(held_, {})) show();
    if (hasCallback_) {
        if (callback_) callback_.call({isset_});
    } else if (const JRef<HtmlPage*> page = activePage()) {
        if (page->script && !isEmpty(page->onpatternHandler))
            page->script->callFunction(page->onpatternHandler);
    }
}

void PqViewController::askToForget() {
    std::make_shared<UIActionSheet>(
        NSLocalizedString("pattern.unsentlost"),
        [lock = WeakRef<PqViewController>(this)](int button) {
            if (lock && button == 0) lock->clearPassword();
        },
        NSLocalizedString("common.cancel"), NSLocalizedString("pattern.logout"), std::vector<std::string>())
        ->showInView(view());
}

void PqViewController::clearPassword() {
    view()->setUserInteractionEnabled(false);
    // First, as scripts may wait for an answer: what they open or tell next ends with the session.
    const bool waits = JScript::isRunning();  // and may end late: what it asks for needs its turn, too
    UIAlertView::dismissAll();
    RunLoop::main().callAfter(UIAlertView::TimeOfLastScripts, this, [this, waits] {
        waits || JScript::isRunning() ? clearPassword() : leaveLoggedOut();
    });
}

void PqViewController::leaveLoggedOut() {
    if (!window_) return;
    const auto self = shared_from_this();
    const JRef<String*> appId = appOf(settings_.forgetUrl, appId_);
    std::unique_ptr<OpenPageEvent> page;
    if (!settings_.forgetUrl.empty())
        page.reset(OpenPageEvent::ofFile(forgetPage(newString(settings_.forgetUrl), appId), appId));
    const JRef<HtmlDocument*> markup = new HtmlDocument(nullptr);
    const bool isThere = page && !isEmpty(page->content) && markup->loadXHtml(page->content);
    endSession(appId);
    closeself();
    if (isThere) return EventManager::postEvent(ModuleWindows, page.release());
    if (page) {
        KEST_LOG(LogError, "There is no good page for a forgotten pattern: %s. document.cache is emptied",
                 settings_.forgetUrl.c_str());
        const JRef<JSCacheValue*> cache = new JSCacheValue(nullptr);
        cache->clear();  // the app counts on that page to delete its tokens
    }
    EventManager::postEvent(ModuleWindows, new ReloadApplicationEvent(appId));
}
