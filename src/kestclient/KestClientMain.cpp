#include "kestclient/KestClientMain.h"

#include "conn/DirectHttp.h"
#include "conn/Http.h"
#include "conn/background/BackgroundTask.h"
#include "event/CallBackManager.h"
#include "event/EventManager.h"
#include "html/css/SkinManager.h"
#include "html/js/net/AjaxManager.h"
#include "html/preview/PreviewManager.h"
#include "kestclient/Modules.h"
#include "kestclient/StartUpFiles.h"
#include "os/base/Logger.h"
#include "os/db/ClientDatabases.h"
#include "os/db/DataBase.h"
#include "os/db/PatternLock.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Paths.h"
#include "os/utils/Wipe.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"
#include "platform/net/HttpRequest.h"
#include "platform/net/ImageLoader.h"
#include "platform/services/Composers.h"
#include "platform/web/UIWebView.h"
#include "view/cache/DatabaseManager.h"
#include "view/device/location/PassiveLocateManager.h"
#include "view/device/sound/AudioManager.h"
#include "view/download/DownLoadManager.h"
#include "view/progress/ProgressManager.h"
#include "view/screens/HandedDocuments.h"
#include "view/screens/documentController.h"
#include "view/usage/UsageAgent.h"
#include "view/window/WinManagerModule.h"

namespace {

/// A deployment whose servers have certificates of their own puts the authority into its bundle.
void trustOwnAuthorities() {
    const auto authorities = NSBundle::mainBundle().pathForResource("serverauthorities", "pem");
    HttpRequest::setExtraAuthorityFile(authorities.value_or(std::string()));
}

}  // namespace

KestClientMain* KestClientMain::instance_ = nullptr;

KestClientMain* KestClientMain::getInstance() {
    if (!instance_) {
        // Known from the start, as everything that the start-up calls asks for it.
        instance_ = new KestClientMain();
        instance_->OnAppInitData();
    }
    return instance_;
}

void KestClientMain::release() {
    delete instance_;
    instance_ = nullptr;
}

KestClientMain::KestClientMain() : eventManager_(std::make_unique<EventManager>()) {
    eventManager_->openQueue();
}

KestClientMain::~KestClientMain() {
    OnAppFreeData();
}

void KestClientMain::OnAppInitData() {
    trustOwnAuthorities();
    global_ = std::make_unique<Global>();
    global_->loadApplicationPath();
    ClientDatabases::check();
    bool isStored = StartUpFiles::prepareStorage();
    // Where a wipe finds them.
    ImageLoader::setDiskFolder(Utils::rootPath() + "/data/webimages");
    MFMailComposeViewController::setFilesFolder(Utils::rootPath() + "/data/mailed");
    UIWebView::setFileGate([](const std::string& path) { return !Utils::allowedPath(path).empty(); });
    Logger::InitLogger("/data/sys/logconfig.xhtml");
    KEST_LOG(LogInfo, "Logger initializes successful!");
    isStored = StartUpFiles::mergeSettings() && isStored;
    if (!isStored) DamagedFiles::tell("core.notstored");
    global_->loadBaseInfo();
    CacheManager::getInstance()->cleanStaleData();
    resMng_ = std::make_unique<ResMng>();
    HandedDocuments::keepChanged();
    startModules(*eventManager_);
    BackgroundTask::backgroundTaskInstance()->startProcessBackgroundTasks();
    PatternLockSettings::prepare();
    Utils::claimStorageRoot();  // also one that somebody had filled before the first start
}

void KestClientMain::OnAppFreeData() {
    // After a wipe the scripts of pages would only write anew what has to be gone.
    WinManagerModule* windows = WinManagerModule::instance();
    if (windows && !global_->isWipeStarted) windows->endPages();
    eventManager_->closeQueue();
    BackgroundTask::releaseBackgroundTaskInstance();
    ProgressManager::releaseInstance();
    // Windows and their pages go first: what they hold still calls the singletons.
    eventManager_.reset();
    PassiveLocateManager::releaseInstance();
    AudioManager::releaseInstance();
    AjaxManager::releaseInstance();
    DirectHttp::releaseDirectHttpInstance();
    documentController::releaseInstance();
    DownLoadManager::releaseInstance();
    PreviewManager::releaseInstance();
    UsageAgent::releaseInstance();
    CacheManager::releaseInstance();
    DatabaseManager::releaseInstance();
    CallBackManager::releaseInstance();
    Http::releaseInstance();
    SkinManager::releaseInstance();
    ImageLoader::setDiskFolder("");
    DataBase::bringAllHome();
    resMng_.reset();
    global_.reset();
}

void KestClientMain::postEvent(int module, EventObj* event) {
    EventManager::postEvent(module, event);
}

bool KestClientMain::onEvent(EventObj* event) {
    if (eventManager_) return eventManager_->processSystemEvent(event);
    delete event;
    return false;
}
