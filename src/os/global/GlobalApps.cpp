// The app that opens in place of the desktop, and the apps that the client brings along.
#include "os/base/Logger.h"
#include "os/files/AppFolder.h"
#include "os/files/FileInformation.h"
#include "os/global/Global.h"
#include "os/net/SettingField.h"
#include "os/utils/Apps.h"
#include "os/utils/Archives.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"

namespace {

std::string archivePath() {
    return Utils::rootPath() + "/data/tmp/applications.zip";
}
std::string appsPath() {
    return Utils::rootPath() + "/apps";
}
std::string unpackedPath() {
    return Utils::rootPath() + "/data/tmp/apps";
}
/// Lies there until a start has put all apps of the archive in their places: the next one brings those that
/// are missing.
std::string unfinishedMark() {
    return Utils::rootPath() + "/data/sys/shipped/unfinished";
}
/// Tells by the id of each app which version of the list the archive has given it: the app's own description
/// may name a lower one, or none.
std::string givenVersions() {
    return Utils::rootPath() + "/data/sys/shipped/preloaded.plist";
}
/// The installed pictures can't be replaced: the start screen looks here first.
std::string waitingImagePath() {
    return Utils::rootPath() + "/data/sys/Default.png";
}

std::vector<std::string> namesIn(const std::string& folder) {
    return NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>());
}

bool unpack() {
    return NSFileManager::fileExistsAtPath(archivePath()) && NSFileManager::createFolder(unpackedPath()) &&
           Utils::doGzipFile(new ByteStream(archivePath().c_str()), new ByteStream(unpackedPath().c_str()));
}

void removeArchive() {
    NSFileManager::removeItem(unpackedPath());
    NSFileManager::removeItem(archivePath());
}

/// The unpacked folder of an app, whatever the letter case of its name; empty when the archive lacks it.
std::string unpackedApp(const JRef<String*>& appId) {
    for (const std::string& name : namesIn(unpackedPath()))
        if (appId->equalsIgnoreCase(name.c_str())) return unpackedPath() + "/" + name;
    return {};
}

/// The apps that lie unpacked in the bundle are in their place before the first start has come so far.
bool hasAppsOfItsOwn() {
    const std::vector<std::string> shipped = NSBundle::mainBundle().contentsOfFolder("apps");
    return std::ranges::any_of(namesIn(appsPath()), [&shipped](const std::string& name) {
        return std::ranges::none_of(shipped, [&](const auto& one) { return equalsIgnoringCase(one, name); });
    });
}

/// The archive comes again with each start. What the user has removed stays so.
bool isRemoved(const JRef<String*>& appId) {
    return !Utils::isAppExist(appId) && NSFileManager::fileExistsAtPath(Utils::removalMark(appId->str()));
}

/// Installs or updates each app of the list "id:version;id:version" that isn't there in that version.
void installPreloadedApps() {
    const auto settings = NSBundle::mainBundle().pathForResource("kestsetting", "plist");
    const JRef<String*> list =
        newString(settings ? PropertyList::readDictionary(*settings)["preloadapp"].text() : std::string());
    const JRef<ArrayList*> entries = Utils::splitStr(list, ";");
    PropertyList given = PropertyList::readDictionary(givenVersions());
    bool isUnpacked = false;
    for (int i = 0; i < entries->length(); ++i) {
        const JRef<ArrayList*> parts = Utils::splitStr(entries->at<String*>(i), ":");
        if (parts->length() != 2) continue;
        const JRef<String*> appId = parts->at<String*>(0)->trim()->toLowerCase();
        JRef<String*> version = parts->at<String*>(1)->trim();
        if (!Utils::isSingleName(appId) || isRemoved(appId)) continue;
        if (const JRef<AppDataInfo*> installed = Utils::getAppDataInfoByAppid(appId)) {
            JRef<String*> last = newString(given[appId->str()].text());
            if (Utils::compareVersion(installed->version, version) >= 0 ||
                Utils::compareVersion(last, version) >= 0)
                continue;
        }
        KEST_LOG(LogInfo, "appid is %s version is %s", appId->c_str(), version->c_str());
        if (!isUnpacked) isUnpacked = unpack();
        const std::string fresh = unpackedApp(appId), folder = Utils::getCurrentAppPath(appId);
        if (fresh.empty() || !AppFolder::addOldFiles(folder, fresh) || !AppFolder::replace(fresh, folder))
            continue;
        const JRef<AppDataInfo*> installed = Utils::getAppDataInfoByAppid(appId);
        if (!installed || Utils::compareVersion(installed->version, version) < 0)
            KEST_LOG(LogWarn, "applications.zip has another version of %s than \"preloadapp\": %s, not %s",
                     appId->c_str(), installed ? installed->version->c_str() : "none", version->c_str());
        given.set(appId->str(), version->str());
        given.write(givenVersions());
    }
    removeArchive();
}

}  // namespace

void Global::setDirectLoadApp() {
    const auto setting = [this](const char* key) {
        return SettingField::textIn(getKESTDictionary(), key).value_or("");
    };
    const std::string home = setting("home"), preset = setting("userdefinedhome");
    const bool addsOnly = setting("isAddAppOnly") == "true";
    std::string app;
    if (!addsOnly) app = home.empty() ? preset : home;
    if (app == HomeAppId) app.clear();
    directLoad_ = directAppLoading_ = !app.empty();
    directLoadAppId_ = newString(app)->toLowerCase();
    if (!directLoad_) NSFileManager::removeItem(waitingImagePath());  // of an app that opened first before
    // The company's start app comes back also where somebody has removed it: from the archive now, from the
    // bundle at the next start.
    if (Utils::isSingleName(directLoadAppId_) && SettingField::isStartAppOfCompany(app))
        NSFileManager::removeItem(Utils::removalMark(directLoadAppId_->str()));

    const bool isFirstStart = !hasAppsOfItsOwn() || NSFileManager::fileExistsAtPath(unfinishedMark());
    if (!isFirstStart || !(directLoad_ || addsOnly)) return installPreloadedApps();
    if (!unpack()) return removeArchive();
    NSFileManager::writeFile(unfinishedMark(), "");
    bool isDone = true;
    for (const std::string& name : namesIn(unpackedPath())) {
        const std::string fresh = unpackedPath() + "/" + name;
        const std::string folder = Utils::getCurrentAppPath(newString(name));
        if (NSFileManager::isFolder(fresh) && !isRemoved(newString(name)) &&
            NSFileManager::isMissing(folder + "/config.xml"))
            isDone = AppFolder::replace(fresh, folder) && isDone;
    }
    if (isDone) NSFileManager::removeItem(unfinishedMark());
    installPreloadedApps();  // notes the versions of the list
}

void Global::setWaitingImage() {
    if (!directLoad_ || isEmpty(directLoadAppId_)) return;
    const JRef<String*> waiting = Utils::getAppStoreFilePath(directLoadAppId_, newString("waiting.png"));
    if (Utils::isFileExist(waiting))
        FileInformation(waiting, false).copyTo(newString(waitingImagePath()));
    else
        NSFileManager::removeItem(waitingImagePath());
}
