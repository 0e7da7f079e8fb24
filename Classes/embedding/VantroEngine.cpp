#include "Classes/embedding/VantroEngine.h"

#include "Classes/app/kestAppDelegate.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSFileManager.h"

namespace {

std::unique_ptr<VantroEngine> instance;
/// Goes on when the facade has gone, with all that is open.
std::shared_ptr<kestAppDelegate> engine;

void answer(bool isDone, const VantroEngine::Success& onSuccess, const VantroEngine::Failure& onError) {
    if (isDone) {
        if (onSuccess) onSuccess();
    } else if (onError) {
        onError(VantroEngine::Failed);
    }
}

/// Tells what is missing for the operation; true when nothing is.
bool isPossible(bool isThere, const VantroEngine::Failure& onError) {
    if (VantroEngine::isInit() && isThere) return true;
    if (onError) onError(VantroEngine::isInit() ? VantroEngine::Missing : VantroEngine::NotStarted);
    return false;
}

KestClientMain& client() {
    return *KestClientMain::getInstance();
}

}  // namespace

VantroEngine::VantroEngine() : delegate_(engine) {}

VantroEngine* VantroEngine::getInstance() {
    if (instance) return instance.get();
    const bool runs = engine && KestClientMain::running();
    if (!runs) engine = std::make_shared<kestAppDelegate>();
    instance.reset(new VantroEngine());
    runs ? engine->setScreensShown(true) : engine->initProgram();
    return instance.get();
}

bool VantroEngine::isInit() {
    return instance != nullptr;
}

void VantroEngine::exit() {
    if (!instance) return;
    instance.reset();
    KestClientMain::running() ? engine->setScreensShown(false) : engine.reset();
}

void VantroEngine::setupApp(const std::string& appId, const std::string& package, const Success& onSuccess,
                            const Failure& onError) {
    if (!isPossible(NSFileManager::fileExistsAtPath(package), onError)) return;
    answer(client().upadateApp(appId, 1, package), onSuccess, onError);
}

void VantroEngine::upadateApp(const std::string& appId, int mode, const std::string& package,
                              const Success& onSuccess, const Failure& onError) {
    if (!isPossible(isAppExist(appId), onError)) return;
    answer(client().upadateApp(appId, mode, package), onSuccess, onError);
}

void VantroEngine::removeApp(const std::string& appId, const Success& onSuccess, const Failure& onError) {
    if (!isPossible(isAppExist(appId), onError)) return;
    answer(client().removeApp(appId), onSuccess, onError);
}

void VantroEngine::openApp(const std::string& appId, const std::string& parameters) {
    client().openApp(appId, parameters);
}

bool VantroEngine::isAppExist(const std::string& appId) {
    return isInit() && client().isAppExist(appId);
}

std::string VantroEngine::getAppPath(const std::string& appId) {
    return isInit() ? client().getApppath(appId) : std::string();
}

std::string VantroEngine::getDifferencePath(const std::string& appId) {
    return isInit() ? client().getDifferencePath(appId) : std::string();
}

std::vector<VantroAppInfo> VantroEngine::getAppInfos() {
    return client().getVantroAppInfos();
}

std::optional<VantroAppInfo> VantroEngine::getAppInfo(const std::string& appId) {
    for (const VantroAppInfo& app : getAppInfos())
        if (equalsIgnoringCase(app.appId, appId)) return app;
    return std::nullopt;
}

void VantroEngine::initSettingInfo(const VantroSettingInfo& settings,
                                   const VantroRegisterInfo& registration) {
    getInstance();
    client().setSeting(settings);
    client().setRegister(registration);
}

std::optional<VantroSettingInfo> VantroEngine::getSettingInfo() {
    return isInit() ? std::optional(client().getSetting()) : std::nullopt;
}

std::optional<VantroRegisterInfo> VantroEngine::getRegisterInfo() {
    return isInit() ? std::optional(client().getRegister()) : std::nullopt;
}

std::vector<VantroDownloadInfo> VantroEngine::getDownloadInfos() {
    return isInit() ? client().getDownloadInfos() : std::vector<VantroDownloadInfo>();
}

bool VantroEngine::clearDownload() {
    return isInit() && client().clearDownload();
}

void VantroEngine::pushNotify(const PropertyList& payload) {
    if (isInit()) instance->delegate_->dopushevent(payload, false);
}
