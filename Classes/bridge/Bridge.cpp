#include "Classes/bridge/Bridge.h"

#include "Classes/common/Look.h"
#include "conn/HttpResponseProgressInfo.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/image/ImageExt.h"
#include "os/utils/Apps.h"
#include "platform/views/UIGestureRecognizer.h"
#include "view/progress/ProgressManager.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"

namespace {

std::vector<WeakRef<Bridge>> bridges;

WinManagerModule& windows() {
    return *WinManagerModule::instance();
}

SrvManager& appManager() {
    return LogicManagerModule::instance()->srvManager();
}

ExecuteScriptEvent* commandEvent(const std::string& command) {
    return new ExecuteScriptEvent(newString(command), newString(HomeAppId));
}

void send(ExecuteScriptEvent* command) {
    EventManager::getInstance()->getModule(ModuleConnect)->aSend(ModuleLogic, command);
}

}  // namespace

Bridge::Bridge() {
    std::erase_if(bridges, [](const auto& bridge) { return !bridge; });
    bridges.emplace_back(this);
}

void Bridge::forEach(const std::function<void(Bridge&)>& visit) {
    for (const auto& bridge : std::vector(bridges))  // a visit may make more
        if (bridge) visit(*bridge.get());
}

void Bridge::sendCommand(const std::string& command, const Values& values) {
    ExecuteScriptEvent* event = commandEvent(command);
    if (!values.empty()) event->postParam = new LinkerHashMap();
    for (const auto& [name, value] : values) event->postParam->put(name, value.c_str());
    send(event);
}

void Bridge::showProcessDialog(Dialog type, const std::string& message) {
    static constexpr HttpProgressKind kinds[] = {ProgressMessage, ProgressStarted, ProgressConnectingText,
                                                 ProgressSuccess, ProgressEnded};
    if (message.empty() && (type == Dialog::Text || type == Dialog::Success)) return;
    const JRef<HttpResponseProgressInfo*> progress =
        new HttpResponseProgressInfo(kinds[static_cast<int>(type)]);
    progress->text = newString(message);
    ProgressManager::getInstance()->showProgressDialogByProgressInfo(progress, nullptr);
}

// ---- The list of apps

void Bridge::processAppListRequest() {
    if (isEmpty(Global::getGlobal()->getOaSetInfo()->ip_)) return onGetAppsFailure(nullptr);
    ExecuteScriptEvent* event = commandEvent("script:srvmng.list");
    event->callbackRecord = this;
    send(event);
}

void Bridge::onGetAppsFailure(const JRef<String*>& reason) {
    if (applicationManagementBridgeDelegate)
        applicationManagementBridgeDelegate->processAppListFailure(
            isEmpty(reason) ? NSLocalizedString("connection.noapplist") : reason->str());
    processLocalAppListRequest();
}

void Bridge::processAppListResponse() {
    if (applicationManagementBridgeDelegate)
        applicationManagementBridgeDelegate->processAppListDictionary(AppList::known());
}

void Bridge::processLocalAppListRequest() {
    if (desktopManagementBridgeDelegate)
        desktopManagementBridgeDelegate->processLocalApplicationArray(AppList::known());
    else if (applicationManagementBridgeDelegate)
        applicationManagementBridgeDelegate->processAppListDictionary(AppList::known());
}

void Bridge::processShowConnectingDialog() {
    if (applicationManagementBridgeDelegate)
        applicationManagementBridgeDelegate->processShowConnectingDialog();
}

// ---- Installing and removing

void Bridge::processApplicationInstall(const std::string& appId) {
    appManager().processSetupScript(newString(appId), this, true);
}

void Bridge::processApplicationUninstall(const std::string& appId) {
    sendCommand("script:srvmng.remove?id=" + appId);
}

// ---- Entering and leaving

/// A first page that lies on the server brings the connecting box with its request.
void Bridge::processEnterApplicationRequest(const std::string& appId) {
    const JRef<String*> id = newString(appId);
    const JRef<Window*> window = isEmpty(id) ? nullptr : windows().findWindow(id);
    // An app that is open goes on where it was: opening it would put its first page on top once more.
    if (window && window->getActivePage() && windows().switchToApp(id)) return;
    EventManager::getInstance()->postEvent(ModuleWindows, new OpenAppEvent(id));
}

std::vector<OpenedApp> Bridge::getOpenedApps() const {
    std::vector<OpenedApp> apps;
    for (int i = 0; i < windows().getWindows().length(); ++i) {
        Window& window = *windows().windowAt(i);
        if (window.appId->equalsIgnoreCase(HomeAppId)) continue;
        const JRef<ImageExt*> picture = window.getImage();
        apps.push_back({window.appId->str(), picture ? picture->getImage() : nullptr,
                        window.appId->equalsIgnoreCase(Global::getGlobal()->getCurrentAppId())});
    }
    return apps;
}

void Bridge::closeApp(const std::string& appId) {
    Utils::closeApp(newString(appId));
}

bool Bridge::tryloadDirectLoadApp() {
    Global& global = *Global::getGlobal();
    if (!WinManagerModule::instance()) return false;
    if (global.isDemo()) {
        global.setWaitingImage();
        if (Look::isTablet()) global.setCurrentScreenSize({768, 1004});
        auto* page = new OpenPageEvent();
        page->appId = newString(HomeAppId);
        page->content = ResMng::getXmlVal("demoload", "xhtml");
        page->isNewPage = true;
        EventManager::getInstance()->postEvent(ModuleWindows, page);
        return true;
    }
    const JRef<String*> appId = global.getDirectLoadAppId();
    if (!global.isDirectLoadApp() || !global.isDerectAppLoding() || !Utils::isAppExist(appId)) return false;
    // Somebody may be writing in it already.
    if (const JRef<Window*> open = windows().findWindow(appId); open && !open->pages->isEmpty()) return false;
    global.setWaitingImage();
    // At once, so that an address that came along with the launch opens above the app's first page.
    ReloadApplicationEvent open(appId);
    windows().handleEvent(open);
    return true;
}

bool Bridge::getIsDerectAppLoding() const {
    return Global::getGlobal()->isDerectAppLoding();
}

std::shared_ptr<UIViewController> Bridge::getCurrentActiveViewController() const {
    return windows().getTopViewControllerWithinAllChildsIncludeSelf();
}

// ---- Orientation and touches

UIInterfaceOrientation Bridge::getDeviceOrientation() const {
    return UIApplication::sharedApplication().statusBarOrientation();
}

bool Bridge::getIsAllowLand() const {
    const bool awaitsStartApp = getIsDerectAppLoding() && windows().getWindows().isEmpty();
    return !awaitsStartApp &&
           windows().getIsSupportLand(Global::getGlobal()->getCurrentAppId()) != AppPortrait;
}

void Bridge::tryTurnDeviceOrientationIfNeed() {
    windows().tryTurnDeviceOrientationIfNeed(Global::getGlobal()->getCurrentAppId());
}

void Bridge::handlePan(UIGestureRecognizer& pan, const UIView& view) {
    if (pan.state() == UIGestureRecognizerState::Began) beginPoint_ = pan.locationInView(&view);
    if (pan.state() != UIGestureRecognizerState::Ended) return;
    setLastStaticPenUpPoint(pan.locationInView(&view));
    setLastStaticPenDownPoint(beginPoint_);
    const JRef<HtmlPage*> page = windows().getPopPages().isEmpty() ? windows().getActivePage() : nullptr;
    if (!page) return;
    page->setHorizontalScrollContainer(beginPoint_);
    page->horizontalScrollIfNeed();
}

void Bridge::setLastStaticPenDownPoint(CGPoint point) {
    beginPoint_ = point;
    Global::getGlobal()->setLastStaticPenDownPoint(static_cast<int>(point.x), static_cast<int>(point.y));
}

void Bridge::setLastStaticPenUpPoint(CGPoint point) {
    Global::getGlobal()->setLastStaticPenUpPoint(static_cast<int>(point.x), static_cast<int>(point.y));
}
