#include "kestclient/StartUpFiles.h"

#include "os/base/Logger.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/utils/Wipe.h"
#include "os/xml/DomParser.h"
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

/// Through a file beside the target, so that an interrupted copy never leaves half a file under its name.
bool copyAndReplace(const std::string& from, const std::string& to) {
    const std::string aside = to + ".new";
    NSFileManager::removeItem(aside);
    const size_t slash = to.rfind('/');
    if (!NSFileManager::createFolder(to.substr(0, slash)) || !NSFileManager::copyItem(from, aside))
        return false;
    return std::rename(aside.c_str(), to.c_str()) == 0;
}

bool isOlder(const std::string& stored, const std::string& shipped) {
    const auto storedDate = NSFileManager::modificationDate(stored);
    const auto shippedDate = NSFileManager::modificationDate(shipped);
    return shippedDate && (!storedDate || *storedDate < *shippedDate);
}

/// Whether this is the folder of an app that came with the client and that the user has removed.
bool isRemovedApp(const std::string& name) {
    return name.starts_with("apps/") && name.find('/', 5) == std::string::npos &&
           NSFileManager::fileExistsAtPath(Utils::removalMark(name.substr(5))) &&
           !NSFileManager::fileExistsAtPath(Utils::rootPath() + "/" + name);
}

/// A file, or all files of a folder, by its name in the bundle.
void copyShipped(const std::string& name, const std::string& folder) {
    if (isRemovedApp(name)) return;
    const std::vector<std::string> contents = NSBundle::mainBundle().contentsOfFolder(name);
    for (const std::string& one : contents) copyShipped(name + "/" + one, folder);
    if (!contents.empty()) return;
    const auto shipped = NSBundle::mainBundle().pathForResource(name);
    const std::string stored = Utils::getFilePath(newString(folder + name))->str();
    if (!shipped || stored.empty() || (isOlder(stored, *shipped) && !copyAndReplace(*shipped, stored)))
        KEST_LOG(LogError, "Copy %s ERROR", name.c_str());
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

    const auto items = service->selectChildNodes("item");
    for (int i = 0; i < items->length(); i++) {
        const DomElement& item = *items->at<DomElement*>(i);
        const JRef<String*> folder = item.getAttribute("path");
        copyShipped(item.getText()->str(),
                    cText(isEmpty(folder) ? service->getAttribute("defaultpath") : folder));
    }
    return true;
}

void StartUpFiles::mergeSettings() {
    const auto shippedPath = NSBundle::mainBundle().pathForResource("kestsetting", "plist");
    if (!shippedPath) return;
    PropertyList shipped = PropertyList::readDictionary(*shippedPath);
    const std::string storedPath = Utils::rootPath() + "/data/sys/kestsetting.plist";
    const PropertyList stored = PropertyList::readDictionary(storedPath);
    if (!stored.entries().empty()) {
        JRef<String*> storedVersion = newString(stored["Vantro_version"].text());
        JRef<String*> shippedVersion = newString(shipped["Vantro_version"].text());
        if (Utils::compareVersion(storedVersion, shippedVersion) >= 0) return;
        if (shipped["ec"].text().empty()) shipped.set("ec", stored["ec"].text());
        shipped.set("phone", stored["phone"].text());
        shipped.set("name", stored["name"].text());
    }
    if (!shipped.write(storedPath)) KEST_LOG(LogError, "The settings can't be stored");
}
