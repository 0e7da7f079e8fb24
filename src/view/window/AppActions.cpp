#include "view/window/AppActions.h"

#include "conn/DeviceActions.h"
#include "event/Alerts.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "event/PopupPageEvent.h"
#include "event/PushEvent.h"
#include "html/AlertPage.h"
#include "html/PageFiles.h"
#include "html/view/core/View.h"
#include "os/global/Global.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Apps.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "os/xml/MarkupFault.h"
#include "platform/device/NSFileManager.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/documentController.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr const char* PanelStyle =
    "bottom:0;width:100%;height:266dp;openanimation:slideup;closeanimation:slidedown;";
constexpr int PanelHeight = 266;

std::string panelAttribute(const char* name, const JRef<String*>& value) {
    if (isEmpty(value)) return {};
    return std::string(" ") + name + "=\"" + Utils::escapexml(value)->str() + "\" ";
}

constexpr std::string_view PushScheme = "push:";

/// Empty when the link names none that may be opened.
std::string fileOfLink(const JRef<String*>& link, HtmlPage* page) {
    const size_t push = link->str().find(PushScheme);
    if (push == std::string::npos) {
        return page ? Utils::fileOfPage(*page, link)
                    : Utils::allowedPath(Utils::getAbsolutionPath(link, nullptr)->str());
    }
    // A file of the message that the page shows, and of no other.
    const std::string name = link->str().substr(push + PushScheme.size());
    const std::string folder = "/data/push/" + std::to_string(page ? page->carriedNumber : 0) + "/";
    return Utils::isSingleName(name) ? Utils::allowedPath(Utils::rootPath() + folder + name) : std::string();
}

}  // namespace

bool Utils::openApp(const JRef<String*>& appId, const JRef<String*>& askingPage,
                    const JRef<HashMap*>& sessions) {
    WinManagerModule& windows = *WinManagerModule::instance();
    const JRef<ArrayList*> apps = getAllAppDataInfo();
    for (int i = 0; i < apps->length(); i++) {
        const JRef<String*>& id = apps->at<AppDataInfo*>(i)->appId;
        if (!id->equalsIgnoreCase(appId)) continue;
        const JRef<Window*> open = sessions ? windows.findWindow(id) : nullptr;
        if (open) open->takeTexts(sessions);
        if (windows.openApp(id, false, askingPage, open ? nullptr : sessions)) return true;
        showAlertTexts(AlertError, "common.tip", "common.openappfail");
        return false;
    }
    showAlertTexts(AlertError, "common.tip", "common.openappnosetup");
    return false;
}

void Utils::openFileOrAddress(const JRef<String*>& link, HtmlPage* page) {
    const std::string file = fileOfLink(link, page);
    if (!file.empty() && NSFileManager::fileExistsAtPath(file) && !NSFileManager::isFolder(file)) {
        documentController::openFileOrTell(
            file, rectOfFocusedView(),
            WinManagerModule::instance()->getTopViewControllerWithinAllChildsIncludeSelf());
        return;
    }
    JRef<String*> rest;
    const bool isFile = link->indexOf(':') < 0 || link->str().find(PushScheme) != std::string::npos ||
                        UrlUtil::parseUrl(link, rest) == LinkResource;
    if (!isFile) {
        shell(link);
    } else if (!isEmpty(link)) {
        logUnreadableFile(page ? page->pageUrl : nullptr, link);
        showAlertTexts(AlertError, "common.tip", "files.missing");
    }
}

void Utils::refreshHomePage() {
    EventManager* events = EventManager::getInstance();
    events->getModule(ModuleLogic)->aSend(ModuleWindows, new RefreshEvent(RefreshEvent::HomePage));
}

void Utils::countermandPush(const JRef<String*>& appId) {
    auto* event = new PushEvent(PushDeleteAppMessages);
    event->appId = appId;
    EventManager::getInstance()->postEvent(ModulePush, event);
}

JRef<HtmlPage*> Utils::getPageById(const JRef<String*>& windowId, const JRef<String*>& pageId) {
    WinManagerModule* windows = WinManagerModule::instance();
    if (isEmpty(windowId) || isEmpty(pageId) || !windows) return nullptr;
    const auto isMeant = [&pageId](const HtmlPage& page) { return page.pageId->equals(pageId); };
    for (int i = 0; i < windows->getWindows().length(); i++) {
        const Window& window = *windows->windowAt(i);
        if (!window.appId->equalsIgnoreCase(windowId)) continue;
        for (int j = 0; j < window.pages->length(); j++)
            if (HtmlPage* page = window.pageAt(j)->findMember(isMeant)) return page;
    }
    return nullptr;
}

JRef<HtmlPage*> Utils::topPageFor(const HtmlPage* caller) {
    const WinManagerModule* windows = WinManagerModule::instance();
    const JRef<Window*> window = caller    ? caller->appWindow()
                                 : windows ? windows->getActiveWindow()
                                           : nullptr;
    const JRef<HtmlPage*> top = window ? window->getActivePage() : nullptr;
    // A server's alert whose "OK" calls a function of the page is about to close.
    const auto* alert = dynamic_cast<const AlertPage*>(top.get());
    return alert && alert->isRead && alert != caller ? window->getPageBelowAlerts() : top;
}

void Utils::showTimePanelView(const HtmlPage& page, const JRef<String*>& kind, View* caller,
                              const JRef<String*>& value, const JRef<String*>& format) {
    const bool isTime = kind && kind->equalsIgnoreCase("time");
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    const int width = static_cast<int>(screen.width), height = static_cast<int>(screen.height);
    auto* event = new PopupPageEvent();
    event->content = newString(std::string("<html type='pop' style='") + PanelStyle +
                               "'><head><title show=\"false\" /></head><body "
                               "style=\"background-color:transparent;margin:0;padding:0; \"><timepanel "
                               "style=\"margin:0;\" type=\"" +
                               (isTime ? "time" : "date") + "\" " + panelAttribute("value", value) +
                               panelAttribute("format", format) + ">\r\n</timepanel></body></html>");
    event->showOverCurrent = 1;
    event->rect.set(0, height - PanelHeight, width, PanelHeight);
    event->openerView = caller;
    event->scriptsInPageBelow = true;
    event->appId = page.appId;
    event->pageId = page.uniqueId;
    event->style = newString(PanelStyle);
    EventManager::getInstance()->getModule(ModuleLogic)->aSend(ModuleWindows, event);
}

void Utils::closeApp(const JRef<String*>& appId) {
    if (isEmpty(appId) || !WinManagerModule::instance()->findWindow(appId)) return;
    EventManager::postEvent(ModuleWindows, new CloseApplicationEvent(appId));
    auto* farewell = new HttpReqEvent(appId, RequestExitApp);
    farewell->background = true;
    EventManager::postEvent(ModuleConnect, farewell);
}
