// Commands on pages, windows, apps and the client itself, and what is handed to the device: calls, messages,
// the browser, files for other programs.
#include <algorithm>

#include "conn/DeviceActions.h"
#include "event/Alerts.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "event/OpenPageEvent.h"
#include "html/HtmlPage.h"
#include "html/PageUse.h"
#include "html/ViewRoles.h"
#include "html/view/core/View.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/files/OpenFileView.h"
#include "logic/LogicManagerModule.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlIds.h"
#include "os/base/HashMap.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/global/ServiceInfo.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Apps.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/MarkupFault.h"
#include "view/download/DownLoadManager.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/KestNavigationControllerViewController.h"
#include "view/screens/kestViewController.h"
#include "view/window/AppActions.h"
#include "view/window/WinManagerModule.h"

namespace {

WinManagerModule& windows() {
    return *WinManagerModule::instance();
}

/// Commands on an app leave the client's own window alone.
bool isOtherApp(const JRef<String*>& appId) {
    return !isEmpty(appId) && !appId->startsWith(HomeAppId);
}

/// Whether somebody has turned to a control of the page, or to a web page in it.
bool isInUse(const HtmlPage& page) {
    return page.focusedView ||
           std::ranges::any_of(page.viewsByTag.views(HtmlConst::tagName(TagBrowser)), [](View* view) {
               const auto* browser = dynamic_cast<const BrowserRole*>(view);
               return browser && browser->hasInput();
           });
}

/// Whether somebody writes in the page on top, or in one that has only slid aside for it, or is busy in
/// another screen over them, such as the address book or the list of messages.
bool isUserBusy(const Window& window) {
    HtmlPage* top = window.pageAt(window.getActivePageIndex());
    const auto& screens = window.getSysView();
    return (top && top->findMember(isInUse)) || screens->presentedViewController() ||
           !dynamic_cast<BaseViewController*>(screens->topViewController().get());
}

bool showsItsHome(const Window& window, const HtmlPage& page) {
    const JRef<String*>& home = window.homePageSrc;
    return (UrlUtil::isOnNetwork(cText(home)) ? page.serverPageId : page.pageUrl)->equals(home);
}

/// Whether the app is as it opens, and not where a message or a link has led.
bool isAtItsStart(const Window& window) {
    HtmlPage* first = window.pageAt(0);
    if (window.pages->length() != 1 || isUserBusy(window)) return false;
    const auto wasUsed = [](const HtmlPage& one) {
        const auto* use = one.findState<PageUse>();
        // A script may have exchanged what was tapped last, such as a button that adds a row.
        return one.focusedView.isGone() || (use && use->isUsed);
    };
    return !first->findMember(wasUsed) && first->params->isEmpty() && showsItsHome(window, *first);
}

/// Whether a form has its page for itself: no other one of a group, no tab and no side panel.
bool standsAlone(const Window& window, HtmlPage& page) {
    const auto has = [&page](_HTMLID tag) { return !page.viewsByTag.views(HtmlConst::tagName(tag)).empty(); };
    const int index = window.getPageIndex(&page);
    return index >= 0 && window.pageAt(index) == &page && !has(TagPage) && !has(TagLeftcontainer) &&
           !has(TagRightcontainer);
}

}  // namespace

// ---- Closing and leaving

void LogicManagerModule::doClose(ExecuteScriptEvent& event) {
    auto* close = new ClosePageEvent();
    close->pageId = event.param;
    if (isEmpty(event.param) && windows().findWindow(event.appId)) close->appId = event.appId;
    aSend(ModuleWindows, close);
}

void LogicManagerModule::doSaveFile() {
    const JRef<HtmlPage*> page = windows().getActivePage();
    if (page && OpenFileView::saveCopy(*page)) return doCancelSaveFile();
    Utils::showToast(ResMng::getResVal("files.notsaved"), 3);
}

void LogicManagerModule::doCancelSaveFile() {
    aSend(ModuleWindows, new ClosePageEvent());
}

// ---- Pages built from text

void LogicManagerModule::doShowAnnounce() {
    openBundlePage("announce");
}

void LogicManagerModule::doLoadAppList() {
    ArrayList apps;
    Utils::getLocalServiceList(ByteStream("/apps/"), apps);
    std::string list = "<hr /><img src=\"sys:./res/img/app/applisthead.png\"></img><hr />";
    const auto text = [](const JRef<String*>& value) { return Utils::escapexml(value)->str(); };
    for (int i = 0; i < apps.length(); ++i) {
        const auto* app = apps.at<ServiceInfo*>(i);
        if (!app->appId->equals("sampleapp")) continue;
        list += "<item icon=\"" + text(app->logo) +
                "\" iconheight=\"80\" iconwidth=\"80\" style=\"height:60;\" "
                "background=\"sys:../res/img/button_fill.png\" caption=\"" +
                text(app->name) +
                "\" capcolor=\"#000000\" ricon=\"bundle:nextimage.png\" href=\"script:openapplication(" +
                text(app->appId) + ")\" sndcaption=\"" + text(app->description) +
                "\" sndcolor=\"#ABABAB\"></item>";
    }
    HashMap values;
    values.put("srvInfo", list.c_str());
    const JRef<String*> file = newString("./data/sys/applist.xml");
    const JRef<String*> markup = Utils::readHtmlFile(file, values);
    if (isEmpty(markup)) {
        Utils::showAlert(AlertError, newString("Error"), newString("Load homepage.xml file failed..."));
        return;
    }
    openPageText(markup, Utils::mergeUrl(Utils::GetRootPath(), file), newString(""));
}

void LogicManagerModule::doApplicationSwitching() {
    auto* event = new OpenPageEvent();
    event->isNewPage = true;
    event->sysPageIndex = SysPageSwitcher;
    event->content = newString("<html>\r\n<body>\r\n<switchapp/>\r\n</body>\r\n</html>");
    event->appId = Global::getGlobal()->getCurrentAppId();
    aSend(ModuleWindows, event);
}

void LogicManagerModule::doRecord(ExecuteScriptEvent& event) {
    const JRef<String*>& command = event.command;
    const int open = command->indexOf('(');
    JRef<String*> duration = String::nullString();
    if (open > 0 && command->indexOf(')', open) > open)
        duration = command->substring(open + 1, command->length() - 1);
    openPageText(
        newString("<?xml version=\"1.0\" encoding=\"UTF-8\"?><html>"
                  "<head><title show=\"false\"/></head><header>"
                  "<titlebar title=\"@{%voice.title%}@\" iconhref=\"script:close\" hidericon=\"true\"/>"
                  "</header><body style=\"padding:16dp\"><record duration=\"" +
                  Utils::escapexml(duration)->str() + "\"></record></body></html>"));
}

// ---- Home, switching, built-in pages

void LogicManagerModule::doGoHome() {
    auto* event = new OpenPageEvent();
    event->sysPageIndex = SysPageHome;
    aSend(ModuleWindows, event);
}

void LogicManagerModule::goAppHome(ExecuteScriptEvent& event) {
    if (!isOtherApp(event.appId)) return;
    const JRef<Window*> window = windows().findWindow(event.appId);
    if (window) window->goFirstPage();
}

void LogicManagerModule::doClosePushListPage() {
    windows().hideSysPage(SysPagePushList);
}
void LogicManagerModule::doCloseDownLoadManager() {
    windows().hideSysPage(SysPageDownloads);
    DownLoadManager::getInstance()->continueInBackground();
}

void LogicManagerModule::popMenu(const JRef<String*>& command) {
    const JRef<Window*> window = windows().getActiveWindow();
    const JRef<HtmlPage*> active = window ? window->getActivePage() : JRef<HtmlPage*>();
    if (!active) return;
    const int open = command->indexOf('('), close = command->indexOf(')', open);
    const JRef<String*> id = command->substring(open + 1, close < 0 ? -1 : close);
    JRef<View*> menu = active->getContextmenu(id);
    // A pop-up page may ask for the menu of a page below it, through other pop-ups only.
    HtmlPage* page = active.get();
    for (int i = window->getPageIndex(page) - 1; !menu && i >= 0 && page->isPopup; --i) {
        page = window->pageAt(i);
        menu = page->getContextmenu(id);
    }
    if (!menu) {
        KEST_LOG(LogWarn, "%s has no contextmenu \"%s\"", Utils::nameForAuthors(active->pageUrl).c_str(),
                 id->c_str());
        return;
    }
    // A script may ask while no view has the focus.
    JRef<View*> opener = active->focusedView.get();
    if (!opener) opener = active->getSingleView(TagBody);
    menu->showMenuFor(opener.get());
}

// ---- Apps

void LogicManagerModule::requestExitApp(const JRef<String*>& appId) {
    auto* request = new HttpReqEvent(appId, RequestExitApp);
    request->background = true;  // nobody waits for it, and without a server nothing is to be told
    aSend(ModuleConnect, request);
}

void LogicManagerModule::doLoadDirectApp() {
    const JRef<String*> appId = Global::getGlobal()->getDirectLoadAppId();
    CloseApplicationEvent close(appId);
    windows().handleEvent(close);
    windows().openApp(appId, true);
}

void LogicManagerModule::doReloadApp(ExecuteScriptEvent& event) {
    if (!isOtherApp(event.appId)) return;
    aSend(ModuleWindows, new ReloadApplicationEvent(event.appId));
    if (!Global::getGlobal()->isDirectLoadApp()) requestExitApp(event.appId);
}

void LogicManagerModule::doExitApp(ExecuteScriptEvent& event) {
    if (!isOtherApp(event.appId)) return;
    aSend(ModuleWindows, new CloseApplicationEvent(event.appId));
    requestExitApp(event.appId);
}

void LogicManagerModule::doExitAllApp() {
    ArrayList& open = windows().getWindows();
    for (int i = 0; i < open.length(); ++i) {
        const JRef<String*>& appId = open.at<Window*>(i)->appId;
        if (appId->equalsIgnoreCase(HomeAppId)) continue;
        aSend(ModuleWindows, new CloseApplicationEvent(appId));
        requestExitApp(appId);
    }
}

void LogicManagerModule::doCloseSrv(const JRef<String*>& updated, bool comesToFront) {
    const auto restart = [isUpdate = !isEmpty(updated)](const JRef<String*>& appId) {
        auto* event = new ReloadApplicationEvent(appId);
        // Who has opened it for something still wants that.
        if (const JRef<Window*> open = windows().findWindow(appId); open && isUpdate)
            event->sessions = open->openedFor;
        EventManager::postEvent(ModuleWindows, event);
    };
    const JRef<Window*> front = windows().front().get();
    const bool isLauncher = front && front->appId->equals(HomeAppId);
    if (isEmpty(updated)) {
        if (front && !front->pages->isEmpty()) restart(front->appId);
        return;
    }
    // The launcher leads from its list of apps to what is new there.
    if (isLauncher && !isUserBusy(*front)) restart(front->appId);

    const JRef<Window*> window = windows().findWindow(updated);
    if (!window || window->pages->isEmpty() || (isLauncher && window == front)) return;
    window->isOutdated = window != front;  // its turn comes when it is seen again
    if (window->isOutdated) return;
    const JRef<String*> appId = window->appId;
    if (isAtItsStart(*window)) return restart(appId);
    // What a message or a link has led to is seen first, and the app's turn comes the next time.
    const HtmlPage* top = window->pageAt(window->getActivePageIndex());
    window->isOutdated = comesToFront && WinManagerModule::isOnVisit(*top) && !showsItsHome(*window, *top);
    if (window->isOutdated) return;
    const JRef<String*> name = isEmpty(window->appName) ? appId : window->appName;
    Utils::ask(ResMng::textAbout("logic.askrestart", name), [restart, appId] { restart(appId); });
}

void LogicManagerModule::startAnew(Window& window) {
    window.isOutdated = !window.isInFront();
    if (!window.isOutdated) doCloseSrv(window.appId);
}

/// False when it is the only page of its app. One that holds more than the form stays.
static bool closeSentForm(HtmlPage& page) {
    const JRef<Window*> window = page.window.get();
    if (!window || !standsAlone(*window, page)) return true;
    if (window->pages->length() == 1) return false;
    ClosePageEvent close;
    close.appId = page.appId;
    close.pageId = page.uniqueId;
    windows().handleEvent(close);
    return true;
}

void LogicManagerModule::userHasRegistered(HtmlPage& page, bool byForm) {
    const JRef<Window*> window = page.window.get();
    if (!window) return;
    if (!byForm || closeSentForm(page)) return startAnew(*window);
    auto* event = new ReloadApplicationEvent(window->appId);
    event->sessions = window->openedFor;
    aSend(ModuleWindows, event);
}

void LogicManagerModule::deviceHandedOn(const HtmlPage* byForm) {
    ArrayList& open = windows().getWindows();
    for (int i = 0; i < open.length(); ++i) {
        const JRef<Window*> window = open.at<Window*>(i);
        if (isOtherApp(window->appId) && !(byForm && byForm->window == window.get())) startAnew(*window);
    }
}

void LogicManagerModule::goOnWithStartApp(const JRef<HtmlPage*>& sentForm, bool isOtherServer) {
    const JRef<String*> appId = Global::getGlobal()->getDirectLoadAppId();
    const JRef<Window*> app = windows().findWindow(appId);
    const bool isOnlyForm = sentForm && !closeSentForm(*sentForm) && sentForm->window == app.get();
    if (!app || app->pages->isEmpty() || isOnlyForm) return doLoadDirectApp();
    if (isOtherServer) startAnew(*app);
    windows().switchToApp(appId);
}

void LogicManagerModule::doRefresh(ExecuteScriptEvent& event) {
    aSend(ModuleWindows, new RefreshEvent(RefreshEvent::CurrentPage, event.appId, event.param));
}

// ---- The device and other programs

void LogicManagerModule::doMakeCall(ExecuteScriptEvent& event) {
    if (event.command->startsWith("tel:")) Utils::makeCall(event.command->substring(4));
}

void LogicManagerModule::doSms(ExecuteScriptEvent& event) {
    if (!event.command->startsWith("sendsms:")) return;
    // recipients[:flag[:body]]
    const JRef<String*> rest = event.command->substring(8);
    const int first = rest->indexOf(':');
    if (first < 0) {
        Utils::sendMessage(rest, String::nullString(), false, ",");
        return;
    }
    const int second = rest->indexOf(':', first + 1);
    const JRef<String*> flag = rest->substring(first + 1, second);
    Utils::sendMessage(rest->substring(0, first),
                       second < 0 ? String::nullString() : rest->substring(second + 1),
                       flag->equalsIgnoreCase("true"), ",");
}

void LogicManagerModule::doBrowser(ExecuteScriptEvent& event) {
    Utils::browser(event.command->substring(8));
}

void LogicManagerModule::doOpen(ExecuteScriptEvent& event) {
    JRef<HtmlPage*> caller = windows().findPage(event.param);
    if (const JRef<Window*> app = windows().findWindow(event.appId); app && !caller)
        caller = app->getActivePage();
    Utils::openFileOrAddress(event.command->substring(5), caller.get());
}
