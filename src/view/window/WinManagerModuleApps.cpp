// How the window module opens and reloads apps, follows links to local pages, and hands on what servers and
// the device report.
#include "conn/AuthenticationManager.h"
#include "conn/Reports.h"
#include "conn/events/ConnentURLEvent.h"
#include "conn/events/GetImageRspEvent.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/OpenLinkEvent.h"
#include "event/OpenPageEvent.h"
#include "event/PushEvent.h"
#include "event/ScrollPageEvent.h"
#include "html/view/core/View.h"
#include "html/view/files/OpenFileView.h"
#include "os/global/Global.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "platform/services/AuthHelper.h"
#include "view/device/sound/AudioManager.h"
#include "view/download/DownLoadManager.h"
#include "view/screens/Screens.h"
#include "view/window/HomeDesktop.h"
#include "view/window/WinManagerModule.h"

namespace {

/// The description of an installed app, or none.
JRef<ServiceInfo*> installedApp(const JRef<String*>& appId) {
    ArrayList apps;
    Utils::getLocalServiceList(ByteStream("/apps/"), apps);
    for (int i = 0; i < apps.length(); i++)
        if (apps.at<ServiceInfo*>(i)->appId->equals(appId)) return apps.at<ServiceInfo*>(i);
    return nullptr;
}

void requestHomePage(const JRef<String*>& appId, const ServiceInfo& app, const JRef<String*>& askingPage,
                     const JRef<HashMap*>& sessions) {
    EventManager* events = EventManager::getInstance();
    auto* page = new ConnentURLEvent(appId, RequestUrl);
    page->target = LinkTargetBlank;
    page->fromView = true;
    page->pageLocation = Utils::getPageLocation(app.homePage);
    page->params->put("url", cText(app.homePage));
    page->params->put("appid", cText(appId));
    page->params->put("charset", "GB2312");
    page->sourceModule = ModuleWindows;
    page->extra = new HashMap();
    if (sessions) page->extra->put(newString(OpenPageEvent::Sessions), sessions);
    if (askingPage) {
        page->pageUrl = askingPage;
        page->background = true;  // nobody waits for it
    } else {
        page->askedOver = WinManagerModule::instance()->seenNow();
    }
    const JRef<Object*> askedOver = page->askedOver;
    events->postEvent(ModuleConnect, page);

    if (AuthHelper::getisusevpn()) return;
    auto* version = new HttpReqEvent(appId, RequestQueryLatestApp);
    version->params->put("version", cText(app.version));
    if (askingPage) version->pageUrl = askingPage;
    if (!isEmpty(app.faultConfig) || appId->equals(askingPage)) version->askingAppId = appId;
    version->askedOver = askedOver;
    version->background = true;
    events->postEvent(ModuleConnect, version);
}

void openHomePage(const JRef<String*>& appId, const ServiceInfo& app, const JRef<String*>& askingPage,
                  const JRef<HashMap*>& sessions) {
    const JRef<String*> page = newString("res:" + std::string(cText(app.homePage)));
    auto* event = OpenPageEvent::ofFile(Utils::getAbsolutionPathByappid(page, appId), appId);
    if (askingPage) event->referrerId = askingPage;
    event->sessions = sessions;
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}

}  // namespace

bool WinManagerModule::openApp(const JRef<String*>& appId, bool flag, const JRef<String*>& askingPage,
                               const JRef<HashMap*>& sessions) {
    const bool inFront = isAskedInFront(askingPage, appId);
    if (inFront) Screens::closePatternSetting();
    const JRef<ServiceInfo*> app = installedApp(appId);
    if (!app) return homeView_ && homeView_->openApp(appId, flag);
    textsToCome_.erase(appId->str());
    Utils::upLoadInfo(appId);
    AuthenticationManager::getInstance()->exitApp(appId);  // an update may have brought other rules
    // From the client's own screens it comes forward as it was left: "Back" leads from its home page to what
    // is half written there.
    if (inFront && !front_) switchToApp(appId);
    const JRef<String*> behindBy = inFront ? nullptr : askingPage;  // in front it may close at once
    JRef<String*> target;
    const bool hasYetToCome = UrlUtil::parseUrl(app->homePage, target) == LinkNetwork;
    if (hasYetToCome)
        requestHomePage(appId, *app, behindBy, sessions);
    else
        openHomePage(appId, *app, behindBy, sessions);
    if (const JRef<Window*> open = findWindow(appId)) open->reloadFaultConfig();
    // What is seen meanwhile may bear one way only, and stays if the page can't be had: that turns the device
    // when it comes.
    if (inFront && !hasYetToCome) tryTurnDeviceOrientationIfNeed(appId);
    return true;
}

int WinManagerModule::reloadApp(const JRef<String*>& appId, const JRef<HashMap*>& sessions) {
    const JRef<Window*> window = isEmpty(appId) ? nullptr : findWindow(appId);
    const bool isAskedTwice = window && window->isStarting && window->pages->isEmpty();
    if (window) {
        window->dropPages();
        window->reset();
        window->isStarting = true;
        AudioManager::forgetApp(appId);
    }
    // An update hands on what the user still wants.
    if (window && !isAskedTwice && !sessions) forgetAwaited(appId);
    // None of its pages is left to ask: it stays where it is, unless it has been removed.
    if (!isAskedTwice && !openApp(appId, true, window ? appId : nullptr, sessions) && window)
        closeApplication(appId);
    return 1;
}

int WinManagerModule::handleOpenLinkEvent(OpenLinkEvent& link) {
    if (isEmpty(link.url)) {
        Utils::showAlertTexts(AlertError, "common.tip", "http.readurlfail");
        return -1;
    }
    OpenPageEvent page;
    page.content = Utils::readTxtFile(link.url);
    page.isNewPage = link.target != LinkTargetSelf;
    page.appId = link.appId;
    page.referrerId = link.senderId;
    page.url = link.basePath;
    page.params = link.params;
    page.pushId = link.pushId;
    page.pushText = link.pushText;
    page.pageUrl = link.url;
    page.opened = link.opened;
    page.askedOver = link.askedOver;
    handleOpenPage(page);
    return 0;
}

void WinManagerModule::handleGetImageRsp(GetImageRspEvent& event) {
    const JRef<View*> view = event.callerView.get();
    if (!view) return;
    if (event.isFileAnswer) {
        view->setImageBody(event.fileText);
    } else if (event.page) {
        view->setNSImageBody(event.imageData, event.imageFlag, event.photoId, event.mayBeKept);
    }
}

void WinManagerModule::processShake(ShakeEvent& event) {
    if (Global::getGlobal()->isPatternLockShowing) return;  // whoever holds the device hasn't proved himself
    if (const JRef<Window*> window = front_.get()) window->handleShakeEvent(event);
}

void WinManagerModule::handleClosePushEvent(ClosePushEvent& event) {
    EventManager* events = EventManager::getInstance();
    for (int i = windows_.length() - 1; i >= 0; i--) {
        const JRef<Window*> window = windowAt(i);
        const JRef<String*>& appId = window->appId;
        for (int place = window->getActivePageIndex(); place >= 0 && event.pushId > 0; place--) {
            const HtmlPage* page = window->pageAt(place);  // none once a script has closed others
            if (page && page->carriedNumber == event.pushId) window->dropPage(place);
        }
        auto* request = new HttpReqEvent(appId, RequestExitPushProcess);
        request->pushIdentifier = event.pushId;
        request->background = true;  // nobody waits for the answer
        events->postEvent(ModuleConnect, request);
        if (!window->pages->isEmpty() || window->isStarting) continue;
        CloseApplicationEvent ended(appId, true);
        handleEvent(ended);
    }
    if (const JRef<Window*> window = front_.get()) window->startSeen();
    aSend(ModulePush, new PushEvent(PushShowList));
}

int WinManagerModule::handleScrollPageEvent(ScrollPageEvent& event) {
    const JRef<HtmlPage*> page = event.page ? JRef<HtmlPage*>(event.page.get()) : getActivePage();
    return page ? page->handleScrollPageEvent(event) : 0;
}

int WinManagerModule::doDownLoadScript(const JRef<String*>& command) {
    if (!sysPage(SysPageDownloads)) return 1;
    DownLoadManager& downloads = *DownLoadManager::getInstance();
    const JRef<ByteStream*> line = command->toByteStream();
    const JRef<String*> number = Utils::getAttribute(line, "?id")->toString();
    if (command->startsWith("dlmng.removetask")) downloads.processRemoveFileAndTask(number);
    if (command->startsWith("dlmng.removefileandtask"))
        downloads.processRemoveFileAndTask(number, Utils::getAttribute(line, "&tabName")->toString());
    const auto openPage = [](const JRef<String*>& markup) {
        auto* event = new OpenPageEvent;
        event->isNewPage = true;
        event->content = markup;
        EventManager::postEvent(ModuleWindows, event);
    };
    if (command->startsWith("dlmng.openfile")) {
        if (const JRef<String*> path = downloads.processOpenFile(number))
            openPage(OpenFileView::getFileBrowserXml(path));
    }
    if (command->startsWith("dlmng.save"))
        if (const JRef<DownLoadInfo*> file = downloads.processSaveFile(number))
            openPage(OpenFileView::getDownloadFilePathXml(file->name, newString(OpenFileView::RootToken),
                                                          file->path));
    return 1;
}
