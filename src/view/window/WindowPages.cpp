// How an app's window opens a page, which may be a normal page, a pop-up, an alert or a report, and closes
// it.
#include <algorithm>

#include "conn/DeviceActions.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "event/OpenPageEvent.h"
#include "event/PopupPageEvent.h"
#include "html/AlertPage.h"
#include "html/PageAlerts.h"
#include "html/PageGuests.h"
#include "html/css/ThemeInfo.h"
#include "html/js/engine/JScript.h"
#include "html/view/core/RowsAtWork.h"
#include "html/view/core/View.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/group/HtmlGroup.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/SettingField.h"
#include "os/net/UrlUtil.h"
#include "os/utils/AppFiles.h"
#include "os/utils/Paths.h"
#include "os/xml/MarkupFault.h"
#include "platform/base/Unicode.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/UIDevice.h"
#include "platform/views/KeyAnswers.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/EngineBridge.h"
#include "view/screens/KestNavigationControllerViewController.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"
#include "view/window/PageCallBack.h"
#include "view/window/PageFaults.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr const char* PageNotFound =
    R"(<html><head><title show="false"/></head>)"
    R"(<header><titlebar iconhref="script:close" hidericon="true"/></header>)"
    R"(<body style="padding:24dp;text-align:center">Page not found</body></html>)";

bool isPushPage(const HtmlPage& page) {
    return page.pushPage || page.carriedNumber > 0;
}

/// An app that the client opens in place of its desktop may have one in place of the client's list.
bool hasPushPageOfItsOwn() {
    const Global& global = *Global::getGlobal();
    const JRef<Window*> start = global.isDirectLoadApp()
                                    ? WinManagerModule::instance()->findWindow(global.getDirectLoadAppId())
                                    : nullptr;
    return start && !isEmpty(start->pushPageSrc);
}

/// The app that the client opens in place of its own desktop.
bool isDirectLoadApp(const JRef<String*>& appId) {
    const Global& global = *Global::getGlobal();
    return global.isDirectLoadApp() && appId->equalsIgnoreCase(global.getDirectLoadAppId());
}

}  // namespace

std::shared_ptr<BaseViewController> Window::newController() {
    return std::make_shared<BaseViewController>(this);
}

/// Each message may open the app's list anew, also by the script of a covered page: the one before makes
/// room. What a page opens while it is seen comes above it, and with another query it is another page, such
/// as a conversation.
void Window::replacePushPage(OpenPageEvent& event) {
    if (isEmpty(pushPageSrc) || isEmpty(event.pageUrl)) return;
    const JRef<String*> link =
        pushPageSrc->startsWith("res:") ? pushPageSrc : newString("res:" + pushPageSrc->str());
    if (!event.pageUrl->equals(Utils::withoutQuery(Utils::getAbsolutionPathByappid(link, appId)))) return;
    const JRef<String*> query = event.params->toString();
    const JRef<HtmlPage*> asker = WinManagerModule::instance()->findPage(event.referrerId);
    const bool isOfSeenPage = asker && isSeen(*asker);
    for (int i = getActivePageIndex(); i > 0; i--) {
        const JRef<HtmlPage*> page = pageAt(i);  // none once scripts close some
        if (!page || !page->pageUrl->equals(event.pageUrl) || !page->params->toString()->equals(query))
            continue;
        if (i == getActivePageIndex())
            event.isNewPage = false;
        else if (!isOfSeenPage)
            dropPage(i);
    }
}

/// A page may take the place of the one that asked for it, but not that of another: because the one has
/// closed, or, if a server has answered, because the other has come since.
static bool comesTooLate(const Window& window, const OpenPageEvent& event) {
    const JRef<HtmlPage*> asker = WinManagerModule::instance()->findPage(event.referrerId);
    if (!isEmpty(event.referrerId) && !asker) return true;
    if (const auto* alert = dynamic_cast<const AlertPage*>(asker.get()); alert && !isEmpty(alert->askerId)) {
        const JRef<HtmlPage*> answered = WinManagerModule::instance()->findPage(alert->askerId);
        if (!answered || window.isLeftBehind(*answered)) return true;
    }
    HtmlPage* top = window.pageAt(window.getActivePageIndex());
    if (!top || event.sourceModule != ModuleConnect) return false;
    if (top->isPopup) return asker && window.isLeftBehind(*asker);
    return !top->findMember([&event](const HtmlPage& one) { return one.uniqueId->equals(event.referrerId); });
}

/// Before the page loads: its scripts may ask for these at once.
static void takeOrigin(HtmlPage& page, const OpenPageEvent& event) {
    page.basePath = event.basePath;
    page.carriedNumber = event.pushId;
    page.carriedText = event.pushText;
}

/// Whether "OK" asks for what the server has just answered with this alert. While it goes on doing so the
/// user could never do anything else.
static bool leadsToItself(AlertPage& alert, const JRef<String*>& address) {
    const auto* next = alert.nextActions.at<AttributeLink*>(0);
    return next && !isEmpty(address) && alert.formValues->size() == 0 &&
           address->equals(alert.getUrlPath(next->link));
}

static bool leadsToPage(AlertPage& alert, const AttributeLink& next) {
    const std::string address = cText(alert.getUrlPath(next.link));
    return address.starts_with('/') || UrlUtil::isOnNetwork(address);
}

int Window::openAlert(OpenPageEvent& event, const HtmlDocument& document, bool isLate, int appOrientation,
                      const std::shared_ptr<BaseViewController>& controller) {
    const JRef<AlertPage*> alert = Utils::createAlertPage(document.getRootElement(), appId, event.url);
    const bool leadsNowhere =
        !alert || (!alert->needShow && alert->nextActions.isEmpty() && alert->formValues->size() == 0);
    if (leadsNowhere) {
        KEST_LOG(LogWarn, "%s is an alert without a <msg> or <nextaction>",
                 Utils::nameForAuthors(event.pageUrl).c_str());
        // The app closes if another one is open. Else an empty screen would have no way back.
        if (!pages->isEmpty() || WinManagerModule::instance()->getWindows().length() > 1) return -1;
        event.content = String::nullString();
        return handleOpenPageEvent(event);
    }
    takeOrigin(*alert, event);
    if (leadsToItself(*alert, event.serverPageId)) alert->alertType = AlertAsk;
    // The page of another app, such as the launcher, has only opened this one, and isn't closed with it.
    const JRef<HtmlPage*> asker = WinManagerModule::instance()->findPage(event.referrerId);
    if (!asker || getPageIndex(asker.get()) >= 0) alert->askerId = event.referrerId;
    const auto* first = dynamic_cast<const AlertPage*>(asker.get());
    if (first) alert->askerId = first->askerId;
    alert->endsUnseen = asker && asker->endsUnseen;
    // No page here has a place to give away where a message has asked, or a launcher.
    const bool isLeft = !asker || getPageIndex(asker.get()) < 0 || (first && isEmpty(first->askerId)) ||
                        isLate || isLeftBehind(*asker);
    // One that isn't shown is only the way to the page that takes the asker's place.
    const bool isWay = !alert->needShow && !event.isNewPage;
    for (int i = 0; (isLeft || isWay) && i < alert->nextActions.length(); ++i) {
        auto& next = *alert->nextActions.at<AttributeLink*>(i);
        const bool takesPlace = !isLeft && i == 0 && leadsToPage(*alert, next);
        next.target = takesPlace ? LinkTargetSelf : LinkTargetBlank;
    }
    if (!alert->needShow) {
        if (!event.isNewPage || alert->endsUnseen) alert->uniqueId = event.referrerId;
        event.referrerId = alert->uniqueId;  // who asks from now on
        alert->executeNextActions(true);
        // What it leads to opens the app again. If that fails, an empty screen would have no way back.
        if (pages->isEmpty() && (kestViewController::hasNativeHome() || !isDirectLoadApp(appId))) {
            auto* ended = new CloseApplicationEvent(appId, true);
            ended->hasBeenOpen = false;
            EventManager::postEvent(ModuleWindows, ended);
        }
        return -1;
    }
    alert->themeName = themeName;
    pages->addElement(alert);
    show(alert, event, *document.getRootElement(), appOrientation, controller);
    return 0;
}

static void warnOfText(const OpenPageEvent& event) {
    if (event.content && !isValidUtf8(event.content->str()))
        KEST_LOG(LogWarn, "%s isn't saved in UTF-8: its letters may be wrong",
                 Utils::nameForAuthors(event.pageUrl).c_str());
    if (isEmpty(event.content) && !isEmpty(event.pageUrl))
        KEST_LOG(LogWarn, "There is no page %s", Utils::nameForAuthors(event.pageUrl).c_str());
}

void Window::adopt(HtmlPage& page, const JRef<String*>& folder, const JRef<HashMap*>& params) {
    page.window = this;
    page.theme = themeInfo;
    page.themeName = themeName;
    page.pageFolder = folder;
    if (params) page.params = params;
}

int Window::handleOpenPageEvent(OpenPageEvent& event) {
    const JRef<Window*> kept = this;
    isStarting = false;
    replacePushPage(event);
    const bool isLate = comesTooLate(*this, event);
    // What has come over a form may need it.
    if (HtmlPage* form = left_.place.asker.get(); form && isLeftBehind(*form)) left_ = {};
    event.isNewPage = event.isNewPage || isLate;
    const int appOrientation = WinManagerModule::instance()->getIsSupportLand(appId);
    warnOfText(event);
    JRef<HtmlDocument*> document = new HtmlDocument(nullptr);
    bool isFound = !isEmpty(event.content);
    if (!document->loadXHtml(isFound ? event.content : newString(PageNotFound))) {
        // Of a page from a server this is the whole address.
        const JRef<String*>& own = event.answersForm ? event.basePath : event.serverPageId;
        reportBrokenPage(*document, isEmpty(own) ? event.pageUrl : own, appId, event.answersForm);
        PageCallBack::run(event.opened);
        if (!pages->isEmpty()) return -1;
        document->loadXHtml(newString(PageNotFound));
        isFound = false;
    }
    const Element& root = *document->getRootElement();
    const JRef<String*> type = root.getAttribute(AttrType);
    const auto controller = newController();

    const bool isGroup = root.tagId == TagHtmlgroup;
    if (!isGroup && type->equalsIgnoreCase("alert"))
        return openAlert(event, *document, isLate, appOrientation, controller);

    const bool isPopup = !isGroup && type->equalsIgnoreCase("pop");
    const bool isReport = !isGroup && !isPopup && event.reportKind != -1 && event.reportOpener;
    const JRef<String*> id = root.getAttribute(AttrId);
    if (!isPopup && !isReport && id->equals("pushlist") && resumePushList(id)) {
        PageCallBack::run(event.opened);
        return 0;
    }

    const JRef<String*> pageApp = isPopup && !isEmpty(event.appId) ? event.appId : appId;
    JRef<HtmlPage*> page = isGroup ? new HtmlGroup(pageApp) : new HtmlPage(pageApp);
    adopt(*page, event.url, event.params);
    page->isFound = isFound;
    page->callerView = event.callerView;
    takeOrigin(*page, event);
    if (!isEmpty(event.serverPageId)) page->serverPageId = event.serverPageId;

    if (isReport) {
        page->reportOpener = event.reportOpener;
        return page->loadFromHtmlDom(document, false) ? handleReportPageEvent(page) : -1;
    }
    page->pageId = id;
    page->pageUrl = event.pageUrl;
    page->setHostWindow(controller.get());
    pages->addElement(page);
    if (isPopup) {
        page->isPopup = true;
        if (!handlePopPage(document, page)) return -1;
    } else {
        page->isLogin = root.getAttributes()->getAttribute_Bool(AttrIslogin, false);
        page->responseData = event.responseData;
        if (!load(page, document)) return -1;
    }
    show(page, event, root, appOrientation, controller);
    return 0;
}

/// An app's list of messages, which the next message opens again. Below another page it would stay unseen: a
/// new one comes above that.
bool Window::resumePushList(const JRef<String*>& id) {
    const JRef<HtmlPage*> top = pageAt(getActivePageIndex());
    if (!top || !top->pageId->equals(id)) return false;
    top->onStop();  // so that its "onstart" looks for what is new
    startSeen();
    return true;
}

bool Window::load(const JRef<HtmlPage*>& page, const JRef<HtmlDocument*>& document) {
    // Its own scripts may have closed it before it was ever shown.
    if (page->loadFromHtmlDom(document, false)) return getPageIndex(page.get()) >= 0;
    pages->remove(page);
    Utils::showAlertTexts(AlertError, "common.tip", "http.readurlfail");
    return false;
}

/// The page whose view asks for a panel or a menu; none for a pop-up that a script opens.
static HtmlPage* ownerOf(const PopupPageEvent& event) {
    const View* opener = event.openerView.get();
    if (!opener) return nullptr;
    if (HtmlPage* page = opener->getPage()) return page;
    return WinManagerModule::instance()->findPage(event.pageId).get();
}

/// The common end of opening: the page below stops, and the new one comes in with its animation.
void Window::show(const JRef<HtmlPage*>& page, OpenPageEvent& event, const Element& root, int appOrientation,
                  const std::shared_ptr<BaseViewController>& controller) {
    page->pushHandler = root.getAttribute(AttrOnpush);
    if (!stopCoveredBy(*page)) return;
    controller->setSetland(orientationByName(root.getAttribute(AttrOrientation), appOrientation));
    if (page->centred) {
        static_cast<AlertPage*>(page.get())->show();
    } else {
        page->setHostWindow(controller.get());
        const WinManagerModule& windows = *WinManagerModule::instance();
        JRef<HtmlPage*> asker = windows.findPage(event.referrerId);
        JRef<String*> askerId = event.referrerId;
        if (asker && asker->centred) {  // what an alert leads to is meant for the page that it answers
            askerId = static_cast<AlertPage*>(asker.get())->askerId;
            const JRef<HtmlPage*> answered = windows.findPage(askerId);
            asker = answered ? answered : JRef<HtmlPage*>(pageAt(getPageIndex(asker.get()) - 1));
        }
        const bool isHeir = !page->isPopup && !isEmpty(askerId) && askerId->equals(left_.byId);
        if (isHeir) page->state<Replaced>() = std::exchange(left_, {}).place;
        showPageWithAnimal(page, isHeir || !event.isNewPage, controller, asker.get());
    }
    PageCallBack::run(event.opened);
}

bool Window::handlePopPage(const JRef<HtmlDocument*>& document, const JRef<HtmlPage*>& page) {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    const bool landscape = WinManagerModule::instance()->getIsUIInterfaceOrientationLands();
    page->document = document;
    page->rootStyle = document->getRootElement()->getAttribute(AttrStyle);
    page->openedInLandscape = landscape;
    page->setPopPageRectByOrgionStyle(static_cast<int>(screen.width), static_cast<int>(screen.height),
                                      landscape);
    page->savedPopupRect = page->rect;
    return load(page, document);
}

int Window::handleReportPageEvent(const JRef<HtmlPage*>& page) {
    pages->addElement(page);
    const auto view = page->getSysView();
    navController_->topViewController()->view()->addSubview(view);
    KeyAnswers::set(*view, nullptr, nullptr);
    CGRect frame = view->frame();
    const CGRect home(0, frame.origin.y, frame.size.width, frame.size.height);
    frame.origin.x = frame.size.width;
    view->setFrame(frame);
    UIView::animateWithDuration(0.4, [view, home] { view->setFrame(home); });
    if (!stopCoveredBy(*page)) return -1;
    page->onResume();
    return 1;
}

/// Whose script has opened a pop-up.
struct OpenedBy {
    std::string pageId;
};

int Window::handlePopPageEvent(PopupPageEvent& event) {
    const JRef<Window*> kept = this;
    JRef<HtmlPage*> below = pageAt(getActivePageIndex());
    // A script that has closed its page means no other one than a pop-up of its own, such as "Please wait".
    const auto* opened = below ? below->findState<OpenedBy>() : nullptr;
    const bool isMeant = isEmpty(event.pageId) || event.openerView ||
                         WinManagerModule::instance()->findPage(event.pageId) ||
                         (opened && *event.pageId == opened->pageId.c_str());
    const bool takesItsPlace = event.showOverCurrent == 0 && isMeant;
    const ArrayList& windows = WinManagerModule::instance()->getWindows();
    for (int i = windows.length() - 2; i >= 0 && !below; i--) {
        const Window* other = windows.at<Window*>(i);
        below = other->pageAt(other->getActivePageIndex());
    }

    const auto controller = newController();
    // It lies over a page that may bear only one way: opening a list must not turn the device. A chart's
    // preview lies on the screen of its page.
    const auto top = std::dynamic_pointer_cast<BaseViewController>(navController_->topViewController());
    const BaseViewController* const screen =
        below && below->getHostWindow() ? below->getHostWindow() : top.get();
    if (screen) controller->setSetland(screen->setland());
    JRef<HtmlPage*> page = new HtmlPage(event.appId);
    page->isPopup = true;
    page->scriptsInPageBelow = event.scriptsInPageBelow;
    page->openerView = event.openerView;
    page->state<OpenedBy>().pageId = cText(event.pageId);
    page->panelOf = ownerOf(event);
    adopt(*page, event.pageFolder, event.params);
    page->pageUrl = event.pageUrl;
    page->setHostWindow(controller.get());
    pages->addElement(page);

    JRef<HtmlDocument*> document = new HtmlDocument(page.get());
    if (!document->loadXHtml(event.content)) {
        Utils::logMarkupFault(isEmpty(event.pageUrl) ? newString("a pop-up") : event.pageUrl, event.content,
                              XmlParser::Scripts::AreText);
        return refusePopup(page, below, takesItsPlace);
    }
    page->pageId = document->getRootElement()->getAttribute(AttrId);
    if (!isEmpty(event.style))
        document->getRootElement()->getAttributes()->setAttribute(AttrStyle, event.style);
    if (!handlePopPage(document, page)) return -1;
    page->pushHandler = document->getRootElement()->getAttribute(AttrOnpush);
    if (page->panelOf) RowsAtWork::goOnIn(*page->rootView, event.openerView.get());
    if (!stopCoveredBy(*page)) return -1;
    showPageWithAnimal(page, takesItsPlace, controller);
    PageGuests::add(page->panelOf.get(), page.get(), [panel = page.get()] { panel->closePage(); });
    return 1;
}

int Window::refusePopup(const JRef<HtmlPage*>& page, const JRef<HtmlPage*>& below, bool takesItsPlace) {
    pages->remove(page);
    if (pages->isEmpty()) {
        // The window was made for this pop-up alone.
        WinManagerModule* windows = WinManagerModule::instance();
        if (windows->getWindows().length() > 1) windows->removeWindow(this);
    } else if (takesItsPlace && below && below->getHostWindow()) {
        below->ensureShowWindow();
    }
    Utils::showAlert(AlertError, newString("Error"), newString("Load xml error..."));
    return -1;
}

// ---- Closing

JRef<HtmlPage*> Window::removePage(int index) {
    const JRef<HtmlPage*> page = pageAt(index);
    if (!page) return nullptr;
    JScript::keepForCallers(page);
    if (const auto view = page->getSysView()) view->removeFromSuperview();
    pages->remove(page);  // not by its place: the end of an edit in it may have closed others
    if (const auto* screen = page->getHostWindow()) navController_->removeViewController(screen);
    return page;
}

bool Window::isPanelOf(HtmlPage& page, const HtmlPage& above) {
    if (above.reportOpener || above.reportOpener.isGone()) return true;  // it lies on that page's screen
    const HtmlPage* owner = above.panelOf.get();
    return owner && page.findMember([owner](const HtmlPage& one) { return &one == owner; });
}

int Window::dropPage(int index) {
    const JRef<Window*> kept = this;
    const JRef<HtmlPage*> page = pageAt(index);
    if (!page) return -1;
    page->onDestory();
    const int place = getPageIndex(page.get());  // its scripts may have closed others, or itself
    removePage(place);
    tellEarlyNews();
    while (place >= 0 && place < pages->length() && isPanelOf(*page, *pageAt(place))) dropPage(place);
    return place;
}

void Window::takePlace(HtmlPage& page) {
    if (!page.endsUnseen) dropReplacedBy(page);
}

void Window::dropReplacedBy(HtmlPage& page) {
    if (auto* state = page.findState<Replaced>()) {
        const Replaced replaced = std::exchange(*state, {});
        dropReplaced(replaced.below, replaced.asker);
    }
}

void Window::dropReplaced(const WeakRef<HtmlPage>& below, const WeakRef<HtmlPage>& asker) {
    const int index = getPageIndex(below.get()), place = getPageIndex(asker.get());
    // The page that has come in may be a pop-up, too, but hasn't loaded yet.
    const auto isPopupBelow = [this, index](int one) {
        const HtmlPage* page = pageAt(one);
        return page && page->isPopup && (one <= index || page->life() != HtmlPage::Life::Coming);
    };
    int top = place;  // of the pop-ups over the one that asked, which go with it
    while (place >= 0 && isPopupBelow(top + 1)) top++;
    std::vector<WeakRef<HtmlPage>> replaced;
    for (int one = std::max(index, top), last = index > top ? index : place; one >= last; one--)
        replaced.emplace_back(pageAt(one));
    for (const auto& each : replaced) {
        const JRef<HtmlPage*> page = each.get();
        const auto* alert = dynamic_cast<const AlertPage*>(page.get());
        if (!page || (alert && !alert->isRead)) continue;  // a server's message is read to the end
        dropReplacedBy(*page);                             // it leads on before it has come in itself
        dropPage(getPageIndex(page.get()));
    }
}

void Window::dropPages() {
    isEnding = true;
    while (!pages->isEmpty()) dropPage(getActivePageIndex());
    isEnding = false;
}

void Window::closePageBelowTop() {
    if (pages->length() > 1) dropPage(pages->length() - 2);
}

void Window::close(int index, Closed& closed) {
    const JRef<HtmlPage*> page = pageAt(index);
    closed.wasPushPage = isPushPage(*page);
    const auto view = page->getSysView();
    if (!page->centred && view) {
        closed.animation = page->getClosePageAnimationOption();
        if (closed.animation) {
            closed.picture = std::make_shared<UIImageView>(view->frame());
            closed.picture->setImage(view->snapshotImage());
        }
    }
    // It may close before it has come in: the form that it replaces mustn't be there again, unless the app
    // has no other page.
    const JRef<HtmlPage*> top = pageAt(getActivePageIndex());
    const bool leadsOn = top != page && !top->isPopup && !top->centred;
    if (leadsOn || (openerOf(*page) && (!page->endsUnseen || page->asksServer)))
        dropReplacedBy(*page);
    else if (auto* replaced = page->findState<Replaced>())
        left_ = {page->uniqueId, std::exchange(*replaced, {})};
    closed.wasOnTop = dropPage(getPageIndex(page.get())) == pages->length();
}

void Window::tellServerOfExit(const JRef<String*>& app) {
    auto* request = new HttpReqEvent(app, RequestExitApp);
    request->background = true;  // nobody waits for the answer
    EventManager::getInstance()->postEvent(ModuleConnect, request);
}

bool Window::asksToLeave(HtmlPage& page) {
    if (pages->length() != 1 || !isDirectLoadApp(appId) || !SettingField::isStartAppOfCompany(appId->str()))
        return false;
    // Only the client's own home leads to the app's next version then.
    if (!page.isFound) return false;
    // The script that closes it may open the next one in the same breath: what it has asked for comes first,
    // and the page that is still the only one then is asked about.
    if (std::exchange(closesLast_, &page) != &page) {
        page.closePage();
        return true;
    }
    closesLast_ = nullptr;
    // The box of an alert has gone with the answer: who stayed would have an empty screen.
    if (page.centred) return false;
    showInFront(page, [] { Utils::askToLeaveClient(); });
    return true;
}

int Window::handleClosePageEvent(ClosePageEvent& event) {
    const JRef<Window*> kept = this;
    const auto isMeant = [&event](const HtmlPage& page) { return page.uniqueId->equals(event.pageId); };
    int index = isEmpty(event.pageId) ? getPageIndex(getPageBelowAlerts().get()) : getActivePageIndex();
    if (!isEmpty(event.pageId))
        while (index >= 0 && !pageAt(index)->findMember(isMeant)) index--;
    if (index < 0 && (isStarting || !pages->isEmpty())) return 0;  // it has gone before
    Closed closed;
    const JRef<HtmlPage*> page = pageAt(index);
    if (page && page->centred)
        RunLoop::main().callAfter(0, WinManagerModule::instance(),
                                  [windows = WinManagerModule::instance()] { windows->goOnTyping(); });
    if (page) {
        if (asksToLeave(*page)) return 0;
        if (isEmpty(event.pageId) && pages->length() == 1) tellServerOfExit(event.appId);
        close(index, closed);
        if (!closed.wasOnTop) {
            startSeen();
            return 0;
        }
        if (!pages->isEmpty() && isInFront() && WinManagerModule::instance()->leadBackFrom(*page)) return 0;
    }

    if (pages->isEmpty()) {
        auto* ended = new CloseApplicationEvent(appId, true);
        ended->hasBeenOpen = bool(page);
        EventManager::getInstance()->postEvent(ModuleWindows, ended);
        if (page) tellServerOfExit(appId);  // else nobody was there to leave: its first page is on the way
    } else {
        onSomePagesClosed(closed, event.keepsPageBelowAsleep);
    }
    return 0;
}

void Window::onSomePagesClosed(Closed& closed, bool keepsPageBelowAsleep) {
    const JRef<HtmlPage*> top = pageAt(getActivePageIndex());
    if (top->isSeenThrough()) resizePageByIndex(getActivePageIndex() - 1);
    const bool leadsToList = closed.wasPushPage && !keepsPageBelowAsleep && !isPushPage(*top) &&
                             !hasPushPageOfItsOwn() && isInFront();
    // At once: a page that comes forward later would take the place of the list.
    if (leadsToList) closed.animation = 0;
    closePageWithAnimal(closed, !keepsPageBelowAsleep);
    if (leadsToList) EngineBridge::current().pushInfoResponse();
}
