// An app's window itself: how it comes, starts afresh and goes, its pages, and the events for its top page.
#include "view/window/Window.h"

#include <algorithm>

#include "conn/AuthenticationManager.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/PushEvent.h"
#include "html/PageFiles.h"
#include "html/PageUse.h"
#include "html/css/SkinManager.h"
#include "html/js/client/JSPushInfoValue.h"
#include "html/js/engine/ScriptValue.h"
#include "html/view/core/View.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/group/PlaceInGroup.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/image/ImageExt.h"
#include "os/net/UrlUtil.h"
#include "os/utils/AppFiles.h"
#include "os/utils/Files.h"
#include "platform/device/UIDevice.h"
#include "platform/views/UIWindow.h"
#include "view/push/PushStore.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/KestNavigationControllerViewController.h"
#include "view/screens/kestViewController.h"
#include "view/window/AppActions.h"
#include "view/window/PagePicture.h"
#include "view/window/WinManagerModule.h"

namespace {

/// The client's own page of downloads is written in density-independent lengths, whatever its settings say.
constexpr const char* DownloadAppId = "download_vantro@lumenwise";

}  // namespace

Window::Window(const JRef<String*>& app) : appId(newString(cText(app))) {
    reset();
}

Window::~Window() {
    if (themeInfo) themeInfo->skins.clear();
    AuthenticationManager::getInstance()->exitApp(appId);
}

void Window::reset() {
    pages = new ArrayList();
    themeName = pageNoExistSrc = pushPageSrc = osVersion = homePageSrc = faultConfigSrc =
        String::nullString();
    version = appName = date = String::nullString();
    stringSessions = new HashMap();
    openedFor = new HashMap();
    arraySessions = new HashMap();
    capturedFiles.clear();
    // An app that isn't installed doesn't say how it stands: its messages turn with a tablet.
    const bool isTablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    orientationMode = isTablet ? AppBothOrientations : AppPortrait;
    isOutdated = false;
    getAppInfo();

    if (navController_) {
        const auto root = navController_->viewControllers().front();
        navController_->setViewControllers({root});
        // A screen over a page of before, such as the Wi-Fi transfer, would go on below the new ones.
        for (UIViewController* below : {root.get(), static_cast<UIViewController*>(navController_.get())})
            if (below->presentedViewController()) below->dismissViewControllerAnimated(false);
        Global::getGlobal()->setCurrentScreenSize(
            BaseViewController::screenSize(UIApplication::sharedApplication().statusBarOrientation()));
    } else {
        // Until its first page is there the app shows what was seen before.
        const auto before =
            kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
        const auto root = std::make_shared<BaseViewController>(this);
        if (before && !Global::getGlobal()->isDemo()) PagePicture::put(*root->view(), *before->view());
        navController_ = std::make_shared<KestNavigationControllerViewController>(root);
    }

    if (themeInfo) themeInfo->skins.clear();
    if (appId->equalsIgnoreCase(DownloadAppId)) units.isNewApp = units.defaultDp = true;
    loadTheme();
    WinManagerModule* windows = WinManagerModule::instance();
    if (windows && windows->front() == this) windows->setFront(this);
}

void Window::takeTexts(const JRef<HashMap*>& ofAnotherApp) {
    for (const JRef<HashMap*>& texts : {stringSessions, openedFor}) texts->add(ofAnotherApp);
}

JRef<HtmlPage*> Window::getActivePage() const {
    HtmlPage* top = pageAt(getActivePageIndex());
    return top ? top->gettoppage() : nullptr;
}

JRef<HtmlPage*> Window::getPageBelowAlerts() const {
    int index = getActivePageIndex();
    while (index > 0 && pageAt(index)->centred) index--;
    return index < 0 ? nullptr : pageAt(index)->gettoppage();
}

int Window::getPageIndex(HtmlPage* page) const {
    for (int i = 0; i < pages->length(); i++)
        if (pageAt(i)->findMember([page](const HtmlPage& one) { return &one == page; })) return i;
    return -1;
}

JRef<ImageExt*> Window::getImage() {
    const auto top = navController_->topViewController();
    return ImageExt::LoadImageFromUIImage(top->view()->snapshotImage(navController_->view()->bounds().size));
}

HtmlPage* Window::pageShownAt(const JRef<String*>& link) const {
    JRef<String*> file = link;
    HashMap query;
    Utils::getPageParameter(file, query);
    file = Utils::withoutQuery(file);
    const bool isOnServer = UrlUtil::isOnNetwork(cText(file));
    const auto isMeant = [&](const HtmlPage& page) {
        // In a group, markup of a script's may have taken the file's place, or a side page not be uncovered.
        const auto* place = page.findState<PlaceInGroup>();
        if (place && (place->isGiven || !page.nativeView->superview())) return false;
        const JRef<String*>& address = isEmpty(page.serverPageId) ? page.pageUrl : page.serverPageId;
        // A form's answer, such as the home page after a login, has no address of its own, only a folder.
        if (isEmpty(page.serverPageId) && address->equals(page.pageFolder)) return false;
        if (address->equals(link)) return true;
        // Only a query may tell the login from the home page.
        const bool isAskedSo = !isOnServer && page.params->toString()->equals(query.toString());
        return address->equals(file) && (page.isLogin || isAskedSo);
    };
    int index = getActivePageIndex();
    while (index > 0 && pageAt(index)->isPopup && !isMeant(*pageAt(index))) index--;
    return index >= 0 && isInFront() ? pageAt(index)->findMember(isMeant) : nullptr;
}

bool Window::isLeftBehind(HtmlPage& page) const {
    int index = getPageIndex(&page);
    if (index < 0) return false;
    while (++index < pages->length())
        if (!pageAt(index)->isPopup) return true;
    return false;
}

HtmlPage* Window::openerOf(HtmlPage& page) const {
    const auto* member = page.findState<PlaceInGroup>();  // the group doesn't hold it until it has loaded
    const int own = getPageIndex(member ? member->group.get() : &page);
    int index = own;
    if (const auto* replaced = own > 0 ? pageAt(own)->findState<Replaced>() : nullptr)
        for (HtmlPage* one : {replaced->below.get(), replaced->asker.get()})
            if (const int place = getPageIndex(one); place >= 0) index = std::min(index, place);
    HtmlPage* below = index < own ? openerOf(*pageAt(index)) : pageAt(index - 1);
    return below && below->centred ? openerOf(*below) : below;  // an alert has only led here
}

int Window::handleRefreshEvent(RefreshEvent& event) {
    const JRef<HtmlPage*> asker = WinManagerModule::instance()->findPage(event.pageId);
    if (asker && isLeftBehind(*asker)) return asker->handleRefreshEvent(event);
    JRef<HtmlPage*> page = getPageBelowAlerts();
    if (page && !asker && isWrittenSince(*page, event.pageId)) return 0;
    if (page && page->isPopup) {
        const int index = getPageIndex(page.get());
        if (index == 0) return 0;  // the page below has closed: nothing would be left on the screen
        dropPage(index);
    }
    startSeen();
    // Of a group the page that is seen: anew as a whole, each of them would load, and might ask for it again.
    page = getPageBelowAlerts();
    return page ? page->handleRefreshEvent(event) : -1;
}

int Window::handleShakeEvent(ShakeEvent& event) {
    if (const JRef<HtmlPage*> page = getActivePage()) page->handleEvent(event);
    return 1;
}

JRef<HtmlPage*> Window::pushListener() const {
    for (int index = getActivePageIndex(); index >= 0; index--) {
        const JRef<HtmlPage*> page = pageAt(index)->gettoppage();
        if (page && !isEmpty(page->pushHandler)) return page;
        // The client's own pages want no messages: menus, panels and documents.
        if (!pageAt(index)->scriptsInPageBelow && !pageAt(index)->isPreviewPage) break;
    }
    return nullptr;
}

int Window::handlePushbackEvent(onPushcallbackEvent& event) {
    const JRef<HtmlPage*> page = pushListener();
    if (!page) return 0;
    if (page->life() == HtmlPage::Life::Coming)
        earlyNews_.push_back(event.message);
    else
        page->onPush(JSPNSPushInfoValue::of(event.message));
    return 1;
}

void Window::tellEarlyNews() {
    if (const JRef<HtmlPage*> next = pushListener(); next && next->life() == HtmlPage::Life::Coming) return;
    for (const JRef<PnsPushMsgInfo*>& message : std::exchange(earlyNews_, {})) {
        // It may have found that in the store and be done with it.
        if (PushStore::isMessageId(message->docid) && !PushStore::find(message->docid)) continue;
        auto* event = new onPushcallbackEvent();
        event->message = message;
        EventManager::postEvent(ModuleWindows, event);
    }
}

JRef<HtmlPage*> Window::nearestPage(const JRef<String*>& pageId, int from) const {
    if (isEmpty(pageId)) return nullptr;
    const auto isMeant = [&pageId](const HtmlPage& page) { return page.pageId->equals(pageId); };
    if (from < 0) from = getActivePageIndex();  // who asks is being loaded into the group on top
    if (HtmlPage* asker = from < 0 ? nullptr : pageAt(from)->findMember(isMeant)) return asker;
    while (from < getActivePageIndex() && pageAt(from + 1)->isPopup) from++;
    for (; from >= 0; --from)
        if (HtmlPage* page = pageAt(from)->findMember(isMeant)) return page;
    return nullptr;
}

void Window::goHtmlPageById(const JRef<String*>& pageId) {
    JRef<HtmlPage*> page = nearestPage(pageId, getActivePageIndex());
    if (page == getActivePage()) page = Utils::getPageById(appId, pageId);  // to the first one of its kind
    const int index = page ? getPageIndex(page.get()) : -1;
    if (index < 0) return;
    const JRef<HtmlPage*> entry = pageAt(index);
    // With the menus and panels over them, which may be all that is on top.
    while (index < getActivePageIndex() - 1) closePageBelowTop();
    const JRef<HtmlPage*> top = pageAt(getActivePageIndex());
    if (top && top != entry) {
        WinManagerModule::joinVisit(*top, *entry);  // it leads there, whatever had brought it
        top->state<Replaced>() = {};                // also to the one whose place it was to take
        top->closePage();
    } else {
        startSeen();
    }
    entry->showMember(page.get());
}

void Window::goFirstPage() {
    while (pages->length() > 1) dropPage(getActivePageIndex());
    // The client's own lists may lie over it, too.
    if (BaseViewController* first = pages->isEmpty() ? nullptr : pageAt(0)->getHostWindow())
        navController_->popToViewController(first->shared_from_this(), false);
    startSeen();
}

void Window::resizePageByIndex(int index) {
    const WinManagerModule* windows = WinManagerModule::instance();
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    for (; index >= 0 && index < pages->length(); index--) {
        const JRef<HtmlPage*> page = pageAt(index);
        page->resetPageSize(static_cast<int>(screen.width), static_cast<int>(screen.height),
                            windows && windows->getIsUIInterfaceOrientationLands());
        if (!page->isSeenThrough()) return;
    }
}
