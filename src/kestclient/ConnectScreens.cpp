#include "kestclient/ConnectScreens.h"

#include "conn/Http.h"
#include "conn/RequestOwners.h"
#include "conn/events/ConnentURLEvent.h"
#include "conn/store/NativeLocalAppManager.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/js/net/AjaxManager.h"
#include "html/preview/PreviewManager.h"
#include "html/view/core/View.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/global/AccountGlobal.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "platform/net/ImageLoader.h"
#include "platform/screens/UINavigationController.h"
#include "view/cache/DatabaseManager.h"
#include "view/download/DownLoadManager.h"
#include "view/progress/ProgressManager.h"
#include "view/screens/EngineBridge.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/Screens.h"
#include "view/screens/documentController.h"
#include "view/screens/kestViewController.h"
#include "view/usage/UsageAgent.h"
#include "view/window/WinManagerModule.h"

namespace {

/// The pictures of pages lie where the pages do: behind the server, which fetches them for the device.
/// Without a server the picture's address itself is asked.
bool fetchImage(const std::string& address, const std::string& app, const std::string& key) {
    Global& global = *Global::getGlobal();
    if (isEmpty(global.getOaSetInfo()->ip_)) return false;
    auto* request = new ConnentURLEvent(app.empty() ? global.getCurrentAppId() : newString(app), RequestUrl);
    request->params->put("url", address.c_str());
    request->params->put("appid", cText(request->appId));
    request->pageParam = newString(key);
    request->pageFlag = false;
    request->imageRequest = request->background = true;
    EventManager::getInstance()->postEvent(ModuleConnect, request);
    return true;
}

}  // namespace

void ConnectScreens::install() {
    static ConnectScreens screens;
    setCurrent(&screens);
    ImageLoader::setFetch(fetchImage);
    ImageLoader::setOwner([](const std::string& app) { return Origin::ofApp(newString(app)); });
    ImageLoader::setCookieStorage([](const std::string& app) -> NSHTTPCookieStorage& {
        return Http::cookiesOf(*Global::getGlobal()->getServerOf(newString(app)));
    });
}

// ---- Pages

bool ConnectScreens::isLoginPage(HtmlPage* page) {
    return page && page->isLogin;
}

bool ConnectScreens::asksFromBelow(const RequestFields& request) {
    const WinManagerModule* windows = WinManagerModule::instance();
    const JRef<HtmlPage*> asker = windows && request.background ? windows->askerOf(request) : nullptr;
    const Window* app = asker && !asker->isLogin ? asker->window.get() : nullptr;
    // Not below a pop-up: that may ask for patience while its page logs in.
    return app && (!app->isInFront() || app->isLeftBehind(*asker));
}

void ConnectScreens::userHasRegistered(HtmlPage* page, bool byForm) {
    if (LogicManagerModule* logic = LogicManagerModule::instance()) logic->userHasRegistered(*page, byForm);
}

void ConnectScreens::stopPages() {
    const WinManagerModule* windows = WinManagerModule::instance();
    const JRef<Window*> front = windows ? windows->front().get() : nullptr;
    if (front && !Global::getGlobal()->isWipeStarted) front->stopPages(false);
}

void ConnectScreens::deviceHandedOn(HtmlPage* page) {
    if (LogicManagerModule* logic = LogicManagerModule::instance()) logic->deviceHandedOn(page);
}

void ConnectScreens::pagecallback(HtmlPage* group, int child, const JRef<String*>& markup) {
    if (auto* pages = dynamic_cast<GroupedPages*>(group)) pages->pagecallback(child, markup);
}

bool ConnectScreens::hasOpenWindows() {
    WinManagerModule* windows = WinManagerModule::instance();
    return windows && !windows->getWindows().isEmpty();
}

JRef<String*> ConnectScreens::pageShownAt(const JRef<String*>& appId, const JRef<String*>& link) {
    const WinManagerModule* windows = WinManagerModule::instance();
    const JRef<Window*> window = windows ? windows->findWindow(appId) : nullptr;
    const HtmlPage* page = window ? window->pageShownAt(link) : nullptr;
    return page ? page->uniqueId : nullptr;
}

void ConnectScreens::keepTexts(const JRef<String*>& appId, const JRef<HashMap*>& openedWith) {
    if (WinManagerModule* windows = WinManagerModule::instance()) windows->keepTexts(appId, openedWith);
}

bool ConnectScreens::isPageOpen(const JRef<String*>& pageId) {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows && windows->findPage(pageId);
}

void ConnectScreens::tellWhereAsked(const JRef<HttpReqInfo*>& request, const std::function<void()>& tell) {
    WinManagerModule* windows = WinManagerModule::instance();
    windows ? windows->tellWhereAsked(request, tell) : tell();
}

JRef<Object*> ConnectScreens::seenNow(const HttpReqInfo* request) {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows ? windows->seenNow(request) : nullptr;
}

JRef<String*> ConnectScreens::appOfAsker(const HttpReqInfo& request) {
    const WinManagerModule* windows = WinManagerModule::instance();
    const JRef<HtmlPage*> asker = windows ? windows->askerOf(request) : nullptr;
    const Window* app = asker ? asker->window.get() : nullptr;
    return app ? app->appId : ConnectDelegate::appOfAsker(request);
}

WeakRef<HtmlPage> ConnectScreens::activePage() {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows ? WeakRef<HtmlPage>(windows->getActivePage().get()) : nullptr;
}

// ---- Requests of scripts

void ConnectScreens::processAjaxResponse(HttpRspEvent& event) {
    AjaxManager::getInstance()->processAjaxResponse(event);
}

bool ConnectScreens::processAjaxRsp(HttpRspEvent& event) {
    return AjaxManager::getInstance()->processAjaxRsp(event);
}

void ConnectScreens::processDirectHttpResponse(HttpRspEvent& event) {
    AjaxManager::getInstance()->processDirectHttpResponse(event);
}

void ConnectScreens::processAjaxInterrupt(int sessionId) {
    AjaxManager::getInstance()->processAjaxInterrupt(sessionId);
}

// ---- The app manager

void ConnectScreens::processSrvMngListRsp(const JRef<ByteStream*>& list, const WeakRef<Object>& caller) {
    if (LogicManagerModule* logic = LogicManagerModule::instance())
        logic->srvManager().processSrvMngListRsp(list, caller);
}

void ConnectScreens::processSrvMngListFailure(const WeakRef<Object>& caller, const JRef<String*>& reason) {
    if (LogicManagerModule* logic = LogicManagerModule::instance())
        logic->srvManager().processSrvMngListFailure(caller, reason);
}

AppDataInfo* ConnectScreens::serverApp(const JRef<String*>& appId) {
    const LogicManagerModule* logic = LogicManagerModule::instance();
    return logic ? logic->getAppInfo(appId).get() : nullptr;
}

bool ConnectScreens::removeApp(const JRef<String*>& appId) {
    LogicManagerModule* logic = LogicManagerModule::instance();
    return logic && logic->srvManager().processRemoveScript(appId) == 1;
}

void ConnectScreens::appInstalled(const JRef<String*>& appId) {
    if (LogicManagerModule* logic = LogicManagerModule::instance())
        logic->srvManager().appsChanged("applicationinstalledfinished", appId);
}

// ---- Apps of the native store

void ConnectScreens::setOriginAppid(const JRef<String*>& appId) {
    AccountGlobal::getAccountGlobal()->setOriginAppid(appId);
}

std::string ConnectScreens::getDownAddrWithInfoAddr(const std::string& address) {
    return AccountGlobal::getAccountGlobal()->getDownAddrWithInfoAddr(address);
}

JRef<ArrayList*> ConnectScreens::installedNativeApps() {
    const JRef<ArrayList*> apps = new ArrayList();
    for (const auto& app : NativeLocalAppManager::loadLocalApp()) apps->addElement(app);
    return apps;
}

void ConnectScreens::completeImageFetch(const JRef<String*>& key, const NSData& picture) {
    ImageLoader::completeImageFetch(key->str(), picture);
}

// ---- Usage reports

JRef<String*> ConnectScreens::startUsageAgent(const UsageStart& start) {
    UsageAgent::getInstance().startWithAppkey({.app = {cText(start.appId), cText(start.version)},
                                               .serverURL = cText(start.server),
                                               .ecid = cText(start.enterprise),
                                               .lastEnterTime = cText(start.lastStart),
                                               .esn = cText(start.esn)});
    return newString(UsageAgent::getCurrentTime());
}

// ---- Screens

void ConnectScreens::showProgressDialog(const JRef<HttpResponseProgressInfo*>& progress,
                                        const JRef<HttpReqInfo*>& request) {
    ProgressManager::getInstance()->showProgressDialogByProgressInfo(progress, request);
}

void ConnectScreens::showNetConnectPage(const JRef<HttpResponseProgressInfo*>& progress) {
    if (WinManagerModule* windows = WinManagerModule::instance())
        windows->processHttpResponseProgressInfo(progress);
}

void ConnectScreens::openFileByOtherApp(const JRef<String*>& path, const JRef<String*>& name) {
    const WinManagerModule* windows = WinManagerModule::instance();
    const auto screen = windows ? windows->getTopViewControllerWithinAllChildsIncludeSelf() : nullptr;
    documentController::openFileOrTell(cText(path), Utils::rectOfFocusedView(), screen, cText(name));
}

void ConnectScreens::showUnlocked(std::function<void()> show) {
    Screens::showUnlocked(std::move(show));
}

void ConnectScreens::popTopScreen() {
    const WinManagerModule* windows = WinManagerModule::instance();
    // A tablet offers the demo on a page.
    const bool isPage = windows && !kestViewController::getInstance()->isInFront();
    if (const JRef<HtmlPage*> page = isPage ? windows->getActivePage() : nullptr) return page->closePage();
    const auto screen = windows ? windows->getTopViewControllerWithinAllChildsIncludeSelf() : nullptr;
    if (UINavigationController* navigation = screen ? screen->navigationController() : nullptr)
        navigation->popViewControllerAnimated(true);
}

bool ConnectScreens::tryloadDirectLoadApp() {
    return EngineBridge::current().tryloadDirectLoadApp();
}

void ConnectScreens::processUpgradeResponse(const JRef<String*>& newest, const JRef<String*>& running) {
    EngineBridge::current().processUpgradeResponse(cText(newest), cText(running));
}

// ---- Downloads

JRef<String*> ConnectScreens::getUUidString(const JRef<String*>& key, const char* type) {
    return DownLoadManager::getUUidString(key, type);
}

std::optional<ConnectDelegate::PartialFile> ConnectScreens::getCacheFile(const JRef<String*>& id) {
    const JRef<DownLoadDataInfo*> part = DownLoadManager::getInstance()->getCacheFile(id, true);
    if (!part) return {};
    return PartialFile{part->path->str(), part->totalSize, part->downloadedSize, part->fileName};
}

void ConnectScreens::processDownloadCache(const JRef<HttpReqInfo*>& request) {
    CacheManager::getInstance()->processDownloadCache(request);
    // One of unknown length can't go on from its part, but doesn't run either.
    const JRef<DownLoadInfo*> task = DownLoadManager::getInstance()->findDownloading(
        getUUidString(request->downloadKey, DownloadType::File));
    if (task && task->number == request->requestId) task->isActive = false;
    EngineBridge::current().downloadInterrupted();
}

void ConnectScreens::deleteRecord(const JRef<String*>& id) {
    CacheManager::getInstance()->deleteRecord(CacheTableDownload, id);
}

void ConnectScreens::setTransactionInfo(const JRef<HttpReqInfo*>& request,
                                        const JRef<HttpResponseProgressInfo*>& progress,
                                        const JRef<String*>& url) {
    const JRef<DownLoadInfo*> task = DownLoadManager::getInstance()->downLoadNewFile(progress->fileName, url);
    if (!task) return;
    // Remembered from the first bytes on: a client that is killed goes on from there in its next run.
    if (request->firstProgress && progress->totalSize > 0)
        CacheManager::getInstance()->processDownloadCache(request);
    if (request->firstProgress) task->isPausedByUser = false;
    task->state = DownloadRunning;
    task->isActive = true;
    task->currentSize = progress->currentSize;
    task->totalSize = progress->totalSize;
    task->number = progress->requestId;
    task->appId = request->appId;
    if (WinManagerModule* windows = WinManagerModule::instance()) windows->showProgressOf(*task);
    EngineBridge::current().processDownloadSetTransactionInfo(*task);
}

void ConnectScreens::downloadComplete(const JRef<String*>& id, const std::string& file) {
    DownLoadManager::getInstance()->downloadComplete(id, file);
    EngineBridge::current().downloadComplete();
}

bool ConnectScreens::isDownloadScreenShowing() {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows && windows->isShowingDownloads();
}

void ConnectScreens::showDownloads() {
    if (WinManagerModule* windows = WinManagerModule::instance()) windows->showDownloads();
}

void ConnectScreens::reloadDownloadScreen() {
    if (WinManagerModule* windows = WinManagerModule::instance()) windows->reloadDLPage();
}

void ConnectScreens::checkIsDownloadingAndShow(const HttpReqInfo& asked, const JRef<String*>& id) {
    const WinManagerModule* windows = WinManagerModule::instance();
    if (windows && windows->isAskerLeft(asked)) return;
    DownLoadManager::getInstance()->checkIsDownloadingAndShow(id);
}

void ConnectScreens::showOpenFileDownLoading(const JRef<HttpReqInfo*>& request,
                                             const JRef<HttpResponseProgressInfo*>& progress, long) {
    DownLoadManager::getInstance()->showOpenFileDownLoading(request, progress);
}

// ---- What takes an answer over

bool ConnectScreens::processPreviewResponse(const JRef<PreviewDataInfo*>& preview) {
    return PreviewManager::getInstance()->processPreviewResponse(preview);
}

void ConnectScreens::processPreviewFailure(const JRef<String*>& pageNum) {
    PreviewManager::getInstance()->forgetAnnouncedPage(pageNum);
}

bool ConnectScreens::showKeptPreview(const JRef<PreviewDataInfo*>& page) {
    return PreviewManager::getInstance()->showKept(page);
}

void ConnectScreens::setNSImageBody(View* view, const NSData& picture) {
    if (view) view->setNSImageBody(picture, true, String::nullString(), false);
}

void ConnectScreens::createSysDataBase(const JRef<String*>& appId) {
    DatabaseManager::getInstance()->createSysDataBase(appId);
}
