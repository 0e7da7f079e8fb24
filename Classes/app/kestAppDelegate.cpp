#include "Classes/app/kestAppDelegate.h"

#include "Classes/Screens.h"
#include "Classes/app/DefaultViewController.h"
#include "conn/ConnectDelegate.h"
#include "conn/DeviceActions.h"
#include "conn/DirectHttp.h"
#include "conn/Http.h"
#include "conn/background/BackgroundTask.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "event/OpenPageEvent.h"
#include "event/PushEvent.h"
#include "html/js/engine/JScript.h"
#include "html/view/core/View.h"
#include "kestclient/KestClientMain.h"
#include "kestclient/PushScreens.h"
#include "kestclient/UncaughtkestExceptionHandler.h"
#include "markup/HtmlIds.h"
#include "os/base/Logger.h"
#include "os/db/PatternLock.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Apps.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Wipe.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/device/NSUserDefaults.h"
#include "platform/device/UIScreen.h"
#include "platform/dialogs/DialogBox.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/loop/RunLoop.h"
#include "platform/services/SharingSdk.h"
#include "platform/views/UIWindow.h"
#include "view/device/location/PassiveLocateManager.h"
#include "view/progress/ProgressManager.h"
#include "view/push/PushManagerModule.h"
#include "view/screens/KestNavigationControllerViewController.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr double SplashTime = 1.0;  // seconds
constexpr double FirstIdleMoment = 0.2;
constexpr double FirstScreenTime = 0.05;  // for the events that put it up
constexpr double LaunchPushDelay = 2.0;
constexpr double WindowCheck = 1.0;
constexpr double PushListDelay = 4.0;
constexpr double WipeNoticeDelay = 3.0;
constexpr char FormCutOff[] = "formcutoff";  // kept for the next start

/// A page file of an app; empty when the name leads out of the app's folder.
JRef<String*> pageOfApp(const JRef<String*>& appId, const std::string& page) {
    const JRef<String*> file = Utils::getAbsolutionPathByappid(newString("res:" + page), appId);
    std::string folder = Utils::normalizedPath(Utils::getCurrentAppPath(appId));
    if (!folder.ends_with('/')) folder += '/';
    const std::string path = Utils::allowedPath(cText(file));
    return page.find('\\') == std::string::npos && path.starts_with(folder) ? newString(path)
                                                                            : String::nullString();
}

/// The installed app with that id, or else those with that name in front of the "@", in the order of their
/// folders. Who names a maker may cut him short.
std::vector<JRef<ServiceInfo*>> appsNamed(const std::string& name) {
    const std::string id = Utils::appIdFrom(newString(name))->str();
    const std::string start = id.find('@') == id.npos ? id + "@" : id;
    std::vector<JRef<ServiceInfo*>> found;
    ArrayList apps;
    Utils::getLocalServiceList(ByteStream("/apps/"), apps);
    for (int i = 0; i < apps.length(); i++) {
        const JRef<ServiceInfo*> app = apps.at<ServiceInfo*>(i);
        if (app->appId->str() == id) return {app};
        if (app->appId->str().starts_with(start)) found.push_back(app);
    }
    return found;
}

void postPush(int source, PushEventKind kind) {
    EventManager::getInstance()->getModule(source)->aSend(ModulePush, new PushEvent(kind));
}

bool isReady(const KestNavigationControllerViewController* navigation) {
    return navigation && navigation->viewControllerCount() > 0;
}

/// Whether the user is at the page: it runs, or waits below a menu, a panel, a pop-up, a chart's preview or a
/// file chooser.
bool isInUse(const Window& window, int index) {
    HtmlPage& page = *window.pageAt(index);
    if (page.life() == HtmlPage::Life::Awake) return true;
    HtmlPage* above = index < window.getActivePageIndex() ? window.pageAt(index + 1) : nullptr;
    return above &&
           (above->scriptsInPageBelow || Window::isPanelOf(page, *above) ||
            above->getSingleView(TagFilebrowserselect)) &&
           isInUse(window, index + 1);
}

std::vector<JRef<HtmlPage*>> pagesInUse() {
    std::vector<JRef<HtmlPage*>> pages;
    const WinManagerModule* windows = WinManagerModule::instance();
    const JRef<Window*> window = windows ? windows->front().get() : nullptr;
    for (int i = 0; window && i < window->pages->length(); i++)
        if (isInUse(*window, i)) pages.emplace_back(window->pageAt(i));
    return pages;
}

bool isLauncherInFront() {
    const JRef<HtmlPage*> page = WinManagerModule::instance()->getActivePage();
    return page && page->getSingleView(TagHomepage) && !kestViewController::getInstance()->isInFront();
}

/// Who closes the client takes for done what he has sent.
void keepWhetherFormIsCutOff() {
    const auto isForm = [](const HttpReqInfo& request) { return request.isForm() && !request.isUnasked; };
    if (!KestClientMain::running() || Global::getGlobal()->isWipeStarted) return;
    NSUserDefaults& kept = NSUserDefaults::standardUserDefaults();
    if (Http::getInstance()->findRequest(isForm) || DirectHttp::isSendingForm())
        kept.setObject(true, FormCutOff);
    else
        kept.removeObjectForKey(FormCutOff);
}

void tellWhetherFormWasCutOff() {
    NSUserDefaults& kept = NSUserDefaults::standardUserDefaults();
    if (kept.objectForKey(FormCutOff).boolean()) DamagedFiles::tell("connection.uncertain");
    kept.removeObjectForKey(FormCutOff);
}

}  // namespace

kestAppDelegate::kestAppDelegate() = default;
kestAppDelegate::~kestAppDelegate() = default;

// ---- Launch

bool kestAppDelegate::didFinishLaunchingWithOptions(const UILaunchOptions& options) {
    Utils::claimStorageRoot();  // before anything is written there
    // What an interrupted wipe has left goes before anybody can see it, or end the client once more.
    wipeWasInterrupted_ = Utils::checkIsVantroBeenDestroyed();
    if (wipeWasInterrupted_) Utils::doSomethingWhileReciveBomb();
    UncaughtkestExceptionHandler::registerHandler();
    showKestApplication();
    if (options.remoteNotification) {
        RunLoop::main().callAfter(LaunchPushDelay, this, [this, payload = options.remoteNotification] {
            dopusheventbystart(payload);
        });
    }
    if (options.url) openURL(*options.url, {});
    return true;
}

void kestAppDelegate::showKestApplication() {
    // A program that embeds the client has a window already.
    const auto& root = kestViewController::getInstance();
    window_ = root->getVantroKeyWindow();
    splash_ = std::make_shared<DefaultViewController>();
    if (window_) {
        window_->addSubview(splash_->view());
    } else {
        window_ = std::make_shared<UIWindow>(UIScreen::mainScreen().bounds());
        root->setVantroKeyWindow(window_);
        window_->setRootViewController(splash_);
        window_->makeKeyAndVisible();
    }
    RunLoop::main().callAfter(FirstIdleMoment, this, [] { JScript::prepare(); });
    RunLoop::main().callAfter(SplashTime, this, [this] {
        initProgram();
        RunLoop::main().callAfter(FirstScreenTime, this, [this] { changehomepage(); });
    });
}

void kestAppDelegate::changehomepage() {
    if (splash_) splash_->view()->removeFromSuperview();
    splash_ = nullptr;
}

/// Takes up the location task of the last run, where the deployment allows one.
static void startBackgroundLocation() {
    for (const PropertyList& mode : NSBundle::mainBundle().infoDictionary()["UIBackgroundModes"].array())
        if (mode.text() == "location") PassiveLocateManager::sharedInstance();
}

void kestAppDelegate::initProgram() {
    installScreens();
    KestClientMain::getInstance();
    UncaughtkestExceptionHandler::finishLastReport();
    const auto& root = kestViewController::getInstance();
    if (!window_ || !splash_ || window_->rootViewController() != splash_) {
        // A program around the engine keeps its own screen: the engine's lie in a window above it.
        auto around = window_ ? window_ : root->getVantroKeyWindow();
        if (!around) around = UIApplication::sharedApplication().keyWindow();
        window_ = std::make_shared<UIWindow>(around ? around->frame() : UIScreen::mainScreen().bounds());
        window_->makeKeyAndVisible();
        root->setVantroKeyWindow(window_);
    }
    navController_ = std::make_shared<KestNavigationControllerViewController>(root);
    root->view();  // opens the start screen, over which an address goes
    window_->setRootViewController(navController_);
    if (splash_) window_->addSubview(splash_->view());  // stays in front until changehomepage
    UIApplication::sharedApplication().setIdleTimerDisabled(true);
    startBackgroundLocation();
    if (wipeWasInterrupted_) startWipe(WipeNoticeDelay);
    DamagedFiles::setTeller([](const std::string& text) {
        Utils::showAlert(AlertAlarm, ResMng::getResVal("common.tip"), newString(text));
    });
    tellWhetherFormWasCutOff();
    if (const auto url = std::exchange(reOpenUrl_, std::nullopt)) openURL(*url, {});
}

void kestAppDelegate::setScreensShown(bool shown) {
    shown ? window_->makeKeyAndVisible() : window_->close();
}

void kestAppDelegate::applicationWillTerminate() {
    UIApplication::sharedApplication().setIdleTimerDisabled(false);
    keepWhetherFormIsCutOff();
    if (saysFarewell) {
        ConnectDelegate::current()->stopPages();
        Utils::sayFarewell();
        keepWhetherFormIsCutOff();  // perhaps another one, or none any more
    }
    KestClientMain::release();
    kestViewController::releaseInstance();
    if (hasWiped_ || Utils::checkIsVantroBeenDestroyed()) Utils::doSomethingWhileReciveBomb();
}

// ---- Aside and back

void kestAppDelegate::applicationDidBecomeActive() {
    if (!KestClientMain::running()) return;
    if (!Global::getGlobal()->isWipeStarted && Utils::checkIsVantroBeenDestroyed())
        startWipe(WipeNoticeDelay);
    for (const JRef<HtmlPage*>& page : pagesInUse()) {
        page->gettoppage()->didBecomeActive();
        page->onactivate();
    }
}

void kestAppDelegate::applicationDidEnterBackground() {
    // Who was busy as the machine fell asleep hears of it only when it is awake again.
    enteredBackground_ = Moment().earlier(cameBack_.asleep());
    for (const JRef<HtmlPage*>& page : pagesInUse()) {
        page->gettoppage()->didEnterBackground();
        page->oninactivate();
    }
    stopBackgroundTask();
    backgroundTask_ =
        UIApplication::sharedApplication().beginBackgroundTask([this] { stopBackgroundTask(); });
    if (backgroundTask_ == UIBackgroundTaskInvalid) KEST_LOG(LogWarn, "beginground error");
}

void kestAppDelegate::stopBackgroundTask() {
    if (backgroundTask_ != UIBackgroundTaskInvalid)
        UIApplication::sharedApplication().endBackgroundTask(backgroundTask_);
    backgroundTask_ = UIBackgroundTaskInvalid;
}

void kestAppDelegate::applicationWillEnterForeground() {
    stopBackgroundTask();
    if (!KestClientMain::running()) return;
    BackgroundTask::backgroundTaskInstance()->comeToFront();
    Http::getInstance()->askServerAgain();
    Global* global = Global::getGlobal();
    if (!global->getCurrentAppId()->equalsIgnoreCase(HomeAppId) &&
        Utils::ispatterntimeout(enteredBackground_)) {
        Screens::showPatternLock(false);
    }
    cameBack_ = Moment();
    if (isLauncherInFront()) Utils::refreshHomePage();
}

// ---- Push messages

void kestAppDelegate::didRegisterForRemoteNotificationsWithDeviceToken(const NSData& token) {
    // As the platform describes bytes: groups of eight digits with blanks between them.
    std::string text;
    for (size_t i = 0; i < token.length(); i++) {
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02x", static_cast<unsigned char>(token.bytes()[i]));
        if (i > 0 && i % 4 == 0) text += ' ';
        text += digits;
    }
    Global::getGlobal()->setDeviceToken(newString(text));
}

void kestAppDelegate::didFailToRegisterForRemoteNotificationsWithError(const std::string& error) {
    std::make_shared<UIAlertView>("Error", "Error: " + error, nullptr, "OK")->show();
}

void kestAppDelegate::didReceiveRemoteNotification(const PropertyList& payload) {
    if (KestClientMain::running()) dopushevent(payload, false);
}

void kestAppDelegate::dopusheventbystart(const PropertyList& payload) {
    const WinManagerModule* windows = WinManagerModule::instance();
    if (!windows || (Global::getGlobal()->isDirectLoadApp() && !windows->getActiveWindow())) {
        RunLoop::main().callAfter(WindowCheck, this, [this, payload] { dopusheventbystart(payload); });
        return;
    }
    dopushevent(payload, true);
}

void kestAppDelegate::dopushevent(const PropertyList& payload, bool isOnStart) {
    Global* global = Global::getGlobal();
    const std::string type = payload["type"].isText() ? payload["type"].text() : std::string();
    if (type == "notify") {
        const PropertyList& alert = payload["aps"]["alert"];
        if (alert.isText())
            Utils::showAlert(AlertAlarm, ResMng::getResVal("common.tip"), newString(alert.text()));
        return;
    }
    if (type == "app") {
        if (payload["app"].isText() && !openAppPage(payload))
            return KEST_LOG(LogWarn, "A notification opens nothing: there is no page \"%s\" in an app \"%s\"",
                            payload["page"].text().c_str(), payload["app"].text().c_str());
    } else if (type == "bomb") {
        if (!global->isWipeStarted) startWipe(isOnStart ? WipeNoticeDelay : 0);
    } else if (type.empty()) {
        if (PushScreens().isTakenByPage(nullptr)) {
            EventManager::getInstance()
                ->getModule(ModuleWindows)
                ->aSend(ModulePush, new onPushcallbackEvent());
            return;
        }
        // Who has minimised the client reads the titles on the desktop.
        if (!UIApplication::sharedApplication().isActive())
            EventManager::postEvent(ModulePush, new PushEvent(PushGetMessages));
        if (isOnStart) {
            RunLoop::main().callAfter(PushListDelay, this, [this] { openpushpage(); });
        } else if (WinManagerModule::instance()->isSysPageShown(SysPagePushList) ||
                   PushScreens().isListInFront()) {
            openpushpage();
        } else {
            PushManagerModule::offerList();
        }
    } else {
        KEST_LOG(LogWarn, "A notification does nothing: there is no type \"%s\"", type.c_str());
    }
    UIApplication& application = UIApplication::sharedApplication();
    const int badge = application.applicationIconBadgeNumber();
    if (badge > 0) application.setApplicationIconBadgeNumber(badge - 1);
}

bool kestAppDelegate::openAppPage(const PropertyList& payload) {
    const auto apps = appsNamed(payload["app"].text());
    if (apps.empty()) return false;
    const ServiceInfo& app = *apps.back();
    const JRef<String*> file = pageOfApp(app.appId, payload["page"].text());
    OpenPageEvent* page = OpenPageEvent::ofFile(file, app.appId);
    if (isEmpty(page->content)) {
        delete page;
        return false;
    }
    if (payload["param"] && !payload["param"].isArray())
        KEST_LOG(LogWarn, "A notification's page gets no parameters: \"param\" is no list");
    for (const PropertyList& one : payload["param"].array()) {
        const std::string pair = one.isText() ? one.text() : std::string();
        const size_t equals = pair.find('=');
        if (equals != std::string::npos)
            page->params->put(pair.substr(0, equals).c_str(), pair.substr(equals + 1).c_str());
    }
    EventManager* events = EventManager::getInstance();
    const bool isOpen = static_cast<bool>(WinManagerModule::instance()->findWindow(app.appId));
    events->getModule(ModuleWindows)->aSend(ModuleWindows, page);
    WinManagerModule::instance()->tryTurnDeviceOrientationIfNeed(app.appId);
    // Somebody may be at work in an open app: its update waits until it is opened the next time.
    if (isOpen) return true;
    auto* version = new HttpReqEvent(app.appId, RequestQueryLatestApp);
    version->params->put("version", cText(app.version));
    version->background = true;
    events->getModule(ModuleLogic)->aSend(ModuleConnect, version);
    return true;
}

void kestAppDelegate::openpushpage() {
    postPush(ModuleLogic, PushShowList);
}

// ---- Remote wipe

void kestAppDelegate::startWipe(double after) {
    Global::getGlobal()->isWipeStarted = true;
    Utils::beginWipe();  // who ends the client while he reads of it doesn't save the data
    RunLoop::main().callAfter(after, this, [] { ProgressManager::getInstance()->showBombTip(); });
    RunLoop::main().callAfter(after + 1, this, [this] {
        // Whoever waits for an answer would go on in an engine that has gone. And no timer may ask anew.
        Utils::setDeviceAccess(false);
        UIAlertView::dismissAll();
        RunLoop::main().callAfter(UIAlertView::TimeOfLastScripts, this, [this] { wipe(); });
    });
}

void kestAppDelegate::wipe() {
    // Pages, requests and jobs would write again what goes now.
    RunLoop::main().cancelCallsFor(this);
    KestClientMain::release();
    kestViewController::releaseInstance();
    const auto screen = std::make_shared<DefaultViewController>();
    window_->setRootViewController(screen);
    navController_ = nullptr;
    hasWiped_ = true;
    const bool isWiped = Utils::doSomethingWhileReciveBomb();
    const DialogBox notice{NSLocalizedString("common.tip"),
                           NSLocalizedString(isWiped ? "common.appwillclose" : "core.wipefailed"),
                           {{NSLocalizedString("common.ok"), true, [] {
                                 Utils::doSomethingWhileReciveBomb();  // whatever has come since
                                 Utils::closeMainApp();
                             }}}};
    screen->view()->addSubview(notice.makeView(screen->view()->bounds().size));
}

// ---- Addresses

bool kestAppDelegate::openURL(const NSURL& url, const std::string&) {
    // "KEST://" is the same address.
    const std::string scheme = url.scheme(), address = scheme + url.absoluteString().substr(scheme.size());
    if (!isReady(navController_.get())) {
        if (!reOpenUrl_ && address.starts_with("kest://")) reOpenUrl_ = url;
        return true;
    }
    const size_t parameters = address.find("/?");
    if (const size_t sync = address.find("esnsync/?"); sync != std::string::npos && sync > 0)
        syncIdentity(address.substr(parameters + 2));
    if (parameters != std::string::npos)
        Global::getGlobal()->setAnotherAppParameter(newString(address.substr(parameters + 2)), false);
    if (address.starts_with(OwnUrlPrefix)) {
        openOwnUrl(address.substr(std::strlen(OwnUrlPrefix)));
    } else if (!SharingSdk::chat().handleOpenURL(url)) {
        SharingSdk::microblog().handleOpenURL(url);
    }
    return true;
}

void kestAppDelegate::openOwnUrl(const std::string& address) {
    const size_t question = std::min(address.find('?'), address.size()), slash = address.find('/');
    if (slash >= question) return;
    size_t begin = slash;
    while (address[begin] == '/') begin++;
    const auto meant = [](const std::string& written) {
        return NSString::removePercentEscapes(written).value_or(written);
    };
    const size_t end = std::min(address.find('/', begin), question);
    const std::string name = meant(address.substr(0, slash)),
                      page = meant(address.substr(begin, end - begin));
    if (slash == 0 || page.empty()) return;  // it names nothing
    const auto apps = appsNamed(name);
    // Other pages may act on their parameters at once: whoever opens those is one of the app's own.
    const bool isOfFolder = !apps.empty() && Utils::isSingleName(page);
    const JRef<String*> file =
        isOfFolder ? pageOfApp(apps.front()->appId, "page/" + page + ".xhtml") : nullptr;
    if (isEmpty(file)) {
        const char* const key = apps.empty() ? "core.noappataddress" : "core.nopageataddress";
        return Utils::showAlert(AlertPlain, ResMng::getResVal("common.tip"),
                                newString(NSString::format(NSLocalizedString(key), {name})));
    }
    OpenPageEvent* event = OpenPageEvent::ofFile(file, apps.front()->appId);
    JRef<String*> query = newString(address.substr(question));
    HashMap escaped;
    Utils::getPageParameter(query, escaped);
    escaped.beginInterate();
    for (int i = 0; i < escaped.size(); ++i)
        event->params->put(meant(cText(jrefCast<String*>(escaped.keyAt(i)))).c_str(),
                           meant(cText(jrefCast<String*>(escaped.valueAt(i)))).c_str());
    escaped.endInterate();
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}

void kestAppDelegate::syncIdentity(const std::string& query) {
    const std::string base64 = NSString::removePercentEscapes(query).value_or(query);
    const std::string decoded = cText(Utils::base64Decode(newString(base64)));
    std::string esn, imsi;
    for (size_t begin = 0; begin < decoded.size();) {
        const size_t end = std::min(decoded.find('&', begin), decoded.size());
        const std::string element = decoded.substr(begin, end - begin);
        const size_t equals = element.find('=');
        if (equals != std::string::npos) {
            const String name(element.substr(0, equals));
            if (name.equalsIgnoreCase("esn")) esn = element.substr(equals + 1);
            if (name.equalsIgnoreCase("imsi")) imsi = element.substr(equals + 1);
        }
        begin = end + 1;
    }
    const Global& global = *Global::getGlobal();
    const auto replaces = [](const std::string& fresh, const JRef<String*>& known) {
        return !fresh.empty() && !isEmpty(known) && !known->equals(fresh.c_str());
    };
    if (!replaces(esn, global.getESN()) && !replaces(imsi, global.getIMSI())) {
        storeIdentity(esn, imsi);
        return;
    }
    // Any program may send such an address, and the server knows the user by these numbers.
    const WeakRef<kestAppDelegate> self = this;
    std::make_shared<UIAlertView>(
        cText(ResMng::getResVal("common.ask")), cText(ResMng::getResVal("core.replaceidentity")),
        [self, esn, imsi](int button) {
            if (self && button == 1) self->storeIdentity(esn, imsi);
        },
        cText(ResMng::getResVal("common.cancel")),
        std::vector<std::string>{cText(ResMng::getResVal("common.ok"))})
        ->show();
}

void kestAppDelegate::storeIdentity(const std::string& esn, const std::string& imsi) {
    Global* global = Global::getGlobal();
    global->isIdentityFromOtherApp = true;
    if (!imsi.empty()) global->setIMSI(newString(imsi));
    if (!esn.empty()) global->setESN(newString(esn));
    if (!NSFileManager::fileExistsAtPath(Utils::rootPath() + "/data/sys/deviceaddress.plist")) return;
    global->savedeviceDictionary();
    if (esn.empty()) return;
    auto* version = new HttpReqEvent(newString(HomeAppId), RequestQueryLatestClient);
    version->background = true;
    EventManager::getInstance()->postEvent(ModuleConnect, version);
}
