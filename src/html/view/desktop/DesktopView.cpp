#include "html/view/desktop/DesktopView.h"

#include "conn/AuthenticationManager.h"
#include "conn/Reports.h"
#include "conn/events/ConnentURLEvent.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "event/OpenLinkEvent.h"
#include "html/HtmlPage.h"
#include "html/view/desktop/DesktopBackgroundView.h"
#include "html/view/desktop/DesktopMenubarView.h"
#include "html/view/desktop/DesktopScrollView.h"
#include "markup/Element.h"
#include "os/global/Global.h"
#include "os/global/ServiceInfo.h"
#include "os/image/ImageExt.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/UIImage.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr int HeaderRoom = 48;

/// The one that the window module knows: a page that replaces another is there before that one goes.
const DesktopView* homeView = nullptr;

std::vector<JRef<ServiceInfo*>> loadAppData() {
    ArrayList found;
    Utils::getLocalServiceList(ByteStream("/apps/"), found);
    std::vector<JRef<ServiceInfo*>> apps;
    for (int i = 0; i < found.length(); ++i) apps.emplace_back(found.at<ServiceInfo*>(i));
    return apps;
}

std::unique_ptr<EventObj> remoteHomePage(const ServiceInfo& app, const HtmlPage& asker) {
    auto page = std::make_unique<ConnentURLEvent>(app.appId, RequestUrl);
    page->target = LinkTargetBlank;
    page->pageUrl = asker.uniqueId;
    page->pageLocation = Utils::getPageLocation(app.homePage);
    page->params->put("url", cText(app.homePage));
    page->params->put("appid", cText(app.appId));
    page->askedOver = WinManagerModule::instance()->seenNow();
    return page;
}

std::unique_ptr<EventObj> localHomePage(const ServiceInfo& app, const HtmlPage& asker) {
    auto page = std::make_unique<OpenLinkEvent>();
    page->url = Utils::getAbsolutionPathByappid(newString("res:" + app.homePage->str()), app.appId);
    Utils::getPageParameter(page->url, *page->params);
    page->basePath = Utils::getPageLocation(page->url);
    page->appId = app.appId;
    page->senderId = asker.uniqueId;
    page->target = LinkTargetBlank;
    page->askedOver = WinManagerModule::instance()->seenNow();
    return page;
}

}  // namespace

DesktopView::DesktopView(Element* of) : View(of) {
    becomeHomeView();
    if (const Element* container = of->getElement(0))
        menu_ = DesktopMenubarMenuInfo::parseXmlData(*container, *this);
}

DesktopView::~DesktopView() {
    if (homeView != this) return;
    homeView = nullptr;
    if (WinManagerModule* windows = WinManagerModule::instance()) windows->setHomeView(nullptr);
}

void DesktopView::becomeHomeView() {
    homeView = this;
    if (WinManagerModule* windows = WinManagerModule::instance()) windows->setHomeView(this);
}

void DesktopView::setParent(View* newParent) {
    View::setParent(newParent);
    if (HtmlPage* page = getPage()) page->hasDefaultTitle = false;
}

int DesktopView::getPreferredSpan(int axis) {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    if (axis == 0) return static_cast<int>(screen.width);
    return axis == 1 ? static_cast<int>(screen.height) - HeaderRoom : 0;
}

SizeExt DesktopView::setSize(int, int, int, int) {
    rect.width = getPreferredSpan(0);
    rect.height = getPreferredSpan(1);
    return {rect.width, rect.height};
}

// ---- Native views

void DesktopView::createSysView() {
    if (!isDisplayed() || isHidden()) return removeFromSuperView();
    if (!sysView) givesWayToStartApp() ? startDirectLoadApp() : buildDesktop();
    View::createSysView();
}

bool DesktopView::givesWayToStartApp() {
    const Global& global = *Global::getGlobal();
    // A start app that is a launcher itself would open its own page for ever.
    return global.isDirectLoadApp() && !getAppId()->equalsIgnoreCase(global.getDirectLoadAppId());
}

void DesktopView::buildDesktop() {
    const WeakRef<DesktopView> self(this);
    pages_ = std::make_shared<DesktopScrollView>(self);
    sysView =
        std::make_shared<DesktopBackgroundView>(pages_, std::make_shared<DesktopMenubarView>(menu_, self));
    reloadAppData();
}

void DesktopView::startDirectLoadApp() {
    const auto waiting = std::make_shared<UIImageView>();
    const std::string path = cText(Utils::getStartupimgPath());
    const auto shipped = UIImage::imageNamed(path);
    waiting->setImage(shipped ? shipped : UIImage::imageWithContentsOfFile(path));
    sysView = waiting;
    openApp(Global::getGlobal()->getDirectLoadAppId(), false);
    Global::getGlobal()->setWaitingImage();
}

void DesktopView::reloadAppData() {
    if (!pages_) return;
    auto apps = loadAppData();
    std::erase_if(apps,
                  [](const JRef<ServiceInfo*>& app) { return app->appId->equalsIgnoreCase(HomeAppId); });
    pages_->setAppList(apps);
}

/// Apps may have come or gone while another page was on top.
void DesktopView::childViewOnStart() {
    becomeHomeView();
    reloadAppData();
}

// ---- What the user chooses

bool DesktopView::openApp(const JRef<String*>& appId, bool) {
    const HtmlPage* page = getPage();
    if (!page) return false;  // a script has taken the launcher away under the finger
    const auto apps = loadAppData();
    const auto found = std::ranges::find_if(apps, [&appId](const JRef<ServiceInfo*>& app) {
        return appId && app->appId->equalsIgnoreCase(appId);
    });
    if (found == apps.end()) return false;
    const ServiceInfo& app = **found;
    Utils::upLoadInfo(app.appId);
    AuthenticationManager::getInstance()->exitApp(app.appId);  // an update may have brought other rules

    JRef<String*> address;
    const bool isRemote = UrlUtil::parseUrl(app.homePage, address) == LinkNetwork;
    auto* query = new HttpReqEvent(app.appId, RequestQueryLatestApp);
    query->pageUrl = page->uniqueId;  // which shows that it waits
    // Without rules of its own those of the launcher hold.
    if (!isEmpty(app.faultConfig)) query->askingAppId = app.appId;
    query->params->put("version", cText(app.version));
    // Whoever has gone on to another app by the time of the answer isn't disturbed there, and sees it on the
    // way back.
    query->nextEvent = isRemote ? remoteHomePage(app, *page) : localHomePage(app, *page);
    query->extraFlag = isRemote;
    EventManager::getInstance()->getModule(ModuleWindows)->aSend(ModuleConnect, query);
    if (isRemote) WinManagerModule::instance()->tryTurnDeviceOrientationIfNeed(appId);
    return true;
}

void DesktopView::runCommand(const JRef<String*>& command) {
    EventManager::getInstance()->getModule(ModuleLogic)->aSend(ModuleLogic, new ExecuteScriptEvent(command));
}
