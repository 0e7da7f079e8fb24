#include "kestclient/StartUpFiles.h"

#include "conn/background/BackgroundTaskDBManager.h"
#include "kestclient/ShippedApps.h"
#include "os/base/Logger.h"
#include "os/files/FileBatch.h"
#include "os/files/TakenFile.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/utils/Wipe.h"
#include "os/xml/DomParser.h"
#include "platform/base/Unicode.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/FormerFolder.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "view/cache/CacheManager.h"

namespace {

constexpr const char* Folders[] = {"data",
                                   "data/sys",
                                   "data/sys/shipped",
                                   "data/db",
                                   "data/download",
                                   "data/downloadcache",
                                   "data/formsubmit",
                                   "data/tmp",
                                   "data/location",
                                   "apps",
                                   "data/tmp/cache"};

bool makeFolders() {
    for (const char* name : Folders) {
        const std::string folder = Utils::rootPath() + "/" + name;
        // A file in its place would end every start here.
        if (NSFileManager::kindOf(folder) == NSFileManager::Kind::File) DamagedFiles::setAside(folder, "");
        if (!NSFileManager::createFolder(folder)) {
            KEST_LOG(LogError, "The folder %s can't be made", name);
            return false;
        }
    }
    return true;
}

/// Left when the client was killed while it wrote them.
void removeUnfinishedWrites() {
    for (const std::string& folder :
         {NSFileManager::documentsFolder(), Utils::rootPath(), Utils::rootPath() + "/data/sys"}) {
        for (const std::string& name :
             NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>()))
            if (NSFileManager::isHalf(name)) NSFileManager::removeItem(folder + "/" + name);
    }
}

bool isOlder(const std::string& stored, const std::string& shipped) {
    const auto storedDate = NSFileManager::modificationDate(stored);
    const auto shippedDate = NSFileManager::modificationDate(shipped);
    return shippedDate && (storedDate ? *storedDate < *shippedDate : NSFileManager::isMissing(stored));
}

std::string content(const std::string& path) {
    return std::string(NSFileManager::readFile(path).view());
}

bool isText(const std::string& content) {
    return isValidUtf8(content) && content.find('\0') == content.npos;
}

/// Whether the copy is no file any more, or shorter than it was made. Copies bear the date of their file, and
/// what somebody has changed since another one: that stays.
bool isDamaged(const std::string& stored, const std::string& shipped) {
    if (DamagedFiles::isClosed(stored)) return true;
    // The client reads these few itself.
    if (stored.starts_with(Utils::rootPath() + "/data/sys/") && !isText(content(stored)))
        return isText(content(shipped));
    const auto date = NSFileManager::modificationDate(stored);
    const auto size = NSFileManager::fileSize(stored), whole = NSFileManager::fileSize(shipped);
    return date && size && whole && date == NSFileManager::modificationDate(shipped) && *size != *whole;
}

/// Whether the markup goes on to the end of its first element. A mistake of its author's is no damage.
bool goesOnToItsEnd(std::string_view markup) {
    size_t start = markup.find('<');
    // Comments and declarations come before it, and may hold anything.
    while (start != markup.npos && markup.find_first_of("?!", start) == start + 1) {
        const std::string_view rest = markup.substr(start);
        const size_t end = rest.starts_with("<!--") ? markup.find("-->", start + 4)
                           : rest[1] == '?'         ? markup.find("?>", start)
                                                    : markup.find('>', start);
        start = markup.find('<', end);
    }
    const size_t end = markup.find_first_of(" \t\r\n/>", start);
    if (start == markup.npos || end == markup.npos) return false;
    const std::string name(markup.substr(start + 1, end - start - 1));
    return markup[end] == '/' || markup.find("</" + name, end) != markup.npos;
}

std::vector<std::string> appFolders() {
    return NSFileManager::contentsOfFolder(Utils::rootPath() + "/apps").value_or(std::vector<std::string>());
}

/// Programs around the client have named folders as they write the app's id.
void nameAppFolders() {
    for (const std::string& name : appFolders()) {
        const std::string right = Utils::getCurrentAppPath(newString(name));
        if (!right.ends_with("/" + name)) NSFileManager::moveItem(Utils::rootPath() + "/apps/" + name, right);
    }
}

/// An app whose description can't be read is shown nowhere, and counts as installed all the same.
void setDamagedAppsAside() {
    const std::string apps = Utils::rootPath() + "/apps/";
    for (const std::string& name : appFolders()) {
        const std::string description = apps + name + "/config.xml";
        if (!NSFileManager::fileExistsAtPath(description) ||
            goesOnToItsEnd(cText(Utils::readTxtFile(newString(description)))))
            continue;
        const auto shipped = NSBundle::mainBundle().pathForResource("apps/" + name + "/config.xml");
        if (shipped && content(*shipped) == content(description)) continue;  // its author's mistake
        // One that came with the client is copied again.
        DamagedFiles::setAside(description, shipped ? ""
                                                    : NSString::format(NSLocalizedString("damaged.app"),
                                                                       {name.substr(0, name.find('@'))}));
    }
}

/// A file, or all files of a folder, by its name in the bundle. False when one can't be copied.
bool copyShipped(const std::string& name, const std::string& folder, FileBatch& copies, ShippedApps& apps) {
    if (name.starts_with("apps/") && name.find('/', 5) == name.npos) return apps.prepare(name);
    const std::vector<std::string> contents = NSBundle::mainBundle().contentsOfFolder(name);
    bool isDone = true;
    for (const std::string& one : contents)
        isDone = copyShipped(name + "/" + one, folder, copies, apps) && isDone;
    const auto shipped = NSBundle::mainBundle().pathForResource(name);
    // An empty folder is no file either, which the user's own would have to give way to.
    if (!contents.empty() || (shipped && NSFileManager::isFolder(*shipped))) return isDone;
    const std::string stored = Utils::getFilePath(newString(folder + name))->str();
    const bool isLost = shipped && isDamaged(stored, *shipped);
    if (isLost && NSFileManager::fileSize(stored).value_or(0) > 0) DamagedFiles::setAside(stored, "");
    if (shipped && (isLost || isOlder(stored, *shipped)))
        isDone = NSFileManager::createFolder(stored.substr(0, stored.rfind('/'))) &&
                 copies.copy(*shipped, stored, /*keepsDate=*/true);
    if (!shipped || !isDone) KEST_LOG(LogError, "Copy %s ERROR", name.c_str());
    return isDone;
}

}  // namespace

bool StartUpFiles::prepareStorage() {
    Utils::claimStorageRoot();
    if (!makeFolders()) return false;
    removeUnfinishedWrites();
    TakenFile::removeAll();
    for (const char* apps : {"/apps", "/nativeapps"}) FormerFolder::bringBack(Utils::rootPath() + apps);
    nameAppFolders();
    setDamagedAppsAside();

    const auto setup = NSBundle::mainBundle().pathForResource("setup", "xml");
    if (!setup) return true;
    const auto root = DomParser::parseXmlText(newString(std::string(NSFileManager::readFile(*setup).view())));
    const auto service = root ? root->selectChildNode("service") : nullptr;
    if (!service) return true;

    BackgroundTaskDBManager::getInstance();  // the jobs of an earlier release take their files first
    CacheManager::cleanTemporaryFiles();
    if (!makeFolders()) return false;

    FileBatch copies;
    ShippedApps apps;
    bool isDone = true;
    const auto items = service->selectChildNodes("item");
    for (int i = 0; i < items->length(); i++) {
        const DomElement& item = *items->at<DomElement*>(i);
        const JRef<String*> folder = item.getAttribute("path");
        isDone = copyShipped(item.getText()->str(),
                             cText(isEmpty(folder) ? service->getAttribute("defaultpath") : folder), copies,
                             apps) &&
                 isDone;
    }
    isDone = copies.putInPlace() && isDone;
    return apps.putInPlace() && isDone;
}
