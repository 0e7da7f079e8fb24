#include "kestclient/StartUpFiles.h"

#include "os/base/Logger.h"
#include "os/files/FileBatch.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/utils/Wipe.h"
#include "os/xml/DomParser.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "view/cache/CacheManager.h"

namespace {

constexpr const char* Folders[] = {"data/sys",      "data/db", "data/download", "data/tmp",
                                   "data/location", "apps",    "data/tmp/cache"};

bool makeFolders() {
    for (const char* folder : Folders) {
        if (!NSFileManager::createFolder(Utils::rootPath() + "/" + folder)) {
            KEST_LOG(LogError, "The folder %s can't be made", folder);
            return false;
        }
    }
    return true;
}

/// Files are written under a name like "x.plist.~Ab12Cd" first, which stays when the client is killed just
/// then.
void removeUnfinishedWrites() {
    for (const std::string& folder :
         {NSFileManager::documentsFolder(), Utils::rootPath(), Utils::rootPath() + "/data/sys"}) {
        for (const std::string& name :
             NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>()))
            if (name.size() > 8 && name.compare(name.size() - 8, 2, ".~") == 0)
                NSFileManager::removeItem(folder + "/" + name);
    }
}

bool isOlder(const std::string& stored, const std::string& shipped) {
    const auto storedDate = NSFileManager::modificationDate(stored);
    const auto shippedDate = NSFileManager::modificationDate(shipped);
    return shippedDate && (!storedDate || *storedDate < *shippedDate);
}

/// Whether the copy ends too early, as a full disk or a power cut leaves it. A shorter file that says
/// something else was changed by somebody.
bool isCut(const std::string& stored, const std::string& shipped) {
    if (NSFileManager::fileSize(stored) >= NSFileManager::fileSize(shipped)) return false;
    return NSFileManager::readFile(shipped).view().starts_with(NSFileManager::readFile(stored).view());
}

/// Whether this is the folder of an app that came with the client and that the user has removed.
bool isRemovedApp(const std::string& name) {
    return name.starts_with("apps/") && name.find('/', 5) == std::string::npos &&
           NSFileManager::fileExistsAtPath(Utils::removalMark(name.substr(5))) &&
           !NSFileManager::fileExistsAtPath(Utils::rootPath() + "/" + name);
}

/// A file, or all files of a folder, by its name in the bundle. False when one can't be copied.
bool copyShipped(const std::string& name, const std::string& folder, FileBatch& copies) {
    if (isRemovedApp(name)) return true;
    const std::vector<std::string> contents = NSBundle::mainBundle().contentsOfFolder(name);
    bool isDone = true;
    for (const std::string& one : contents) isDone = copyShipped(name + "/" + one, folder, copies) && isDone;
    if (!contents.empty()) return isDone;
    const auto shipped = NSBundle::mainBundle().pathForResource(name);
    const std::string stored = Utils::getFilePath(newString(folder + name))->str();
    const bool isDamaged = shipped && isCut(stored, *shipped);
    if (isDamaged && NSFileManager::fileSize(stored).value_or(0) > 0) DamagedFiles::setAside(stored, "");
    if (shipped && (isDamaged || isOlder(stored, *shipped)))
        isDone =
            NSFileManager::createFolder(stored.substr(0, stored.rfind('/'))) && copies.copy(*shipped, stored);
    if (!shipped || !isDone) KEST_LOG(LogError, "Copy %s ERROR", name.c_str());
    return isDone;
}

/// Whether the user's own value outlives an update: where the new client brings none. Port and switches of a
/// server go with its address.
bool isKept(const std::string& key, const PropertyList& shipped) {
    const auto lacks = [&shipped](const std::string& one) { return shipped[one].text().empty(); };
    if (key == "phone" || key == "name") return true;
    if (key.starts_with("Http ") || key == "uaaurl") return lacks("Http ip");
    if (key.starts_with("PUSH ")) return lacks("PUSH ip");
    if (key.starts_with("VPN ")) return lacks("VPN ip");
    return lacks(key);
}

}  // namespace

bool StartUpFiles::prepareStorage() {
    Utils::claimStorageRoot();
    if (!makeFolders()) return false;
    removeUnfinishedWrites();

    const auto setup = NSBundle::mainBundle().pathForResource("setup", "xml");
    if (!setup) return true;
    const auto root = DomParser::parseXmlText(newString(std::string(NSFileManager::readFile(*setup).view())));
    const auto service = root ? root->selectChildNode("service") : nullptr;
    if (!service) return true;

    CacheManager::cleanTemporaryFiles();
    if (!makeFolders()) return false;

    FileBatch copies;
    bool isDone = true;
    const auto items = service->selectChildNodes("item");
    for (int i = 0; i < items->length(); i++) {
        const DomElement& item = *items->at<DomElement*>(i);
        const JRef<String*> folder = item.getAttribute("path");
        isDone =
            copyShipped(item.getText()->str(),
                        cText(isEmpty(folder) ? service->getAttribute("defaultpath") : folder), copies) &&
            isDone;
    }
    return copies.putInPlace() && isDone;
}

bool StartUpFiles::mergeSettings() {
    const auto shippedPath = NSBundle::mainBundle().pathForResource("kestsetting", "plist");
    if (!shippedPath) return true;
    const PropertyList shipped = PropertyList::readDictionary(*shippedPath);
    PropertyList merged = shipped;
    const std::string storedPath = Utils::rootPath() + "/data/sys/kestsetting.plist";
    const PropertyList stored = DamagedFiles::readDictionary(storedPath, "damaged.settings");
    if (!stored.entries().empty()) {
        JRef<String*> storedVersion = newString(stored["Vantro_version"].text());
        JRef<String*> shippedVersion = newString(shipped["Vantro_version"].text());
        if (Utils::compareVersion(storedVersion, shippedVersion) >= 0) return true;
        for (const auto& [key, value] : stored.entries())
            if (isKept(key, shipped)) merged.set(key, value);
    }
    if (merged.write(storedPath)) return true;
    KEST_LOG(LogError, "The settings can't be stored");
    return false;
}
