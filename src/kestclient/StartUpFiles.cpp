#include "kestclient/StartUpFiles.h"

#include "os/base/Logger.h"
#include "os/files/FileBatch.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/utils/Wipe.h"
#include "os/xml/DomParser.h"
#include "platform/base/Unicode.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "view/cache/CacheManager.h"

namespace {

constexpr const char* Folders[] = {
    "data",     "data/sys",      "data/db", "data/download", "data/downloadcache", "data/formsubmit",
    "data/tmp", "data/location", "apps",    "data/tmp/cache"};

bool makeFolders() {
    for (const char* name : Folders) {
        const std::string folder = Utils::rootPath() + "/" + name;
        // A file in its place would end every start here.
        if (NSFileManager::fileExistsAtPath(folder) && !NSFileManager::isFolder(folder))
            DamagedFiles::setAside(folder, "");
        if (!NSFileManager::createFolder(folder)) {
            KEST_LOG(LogError, "The folder %s can't be made", name);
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

std::string content(const std::string& path) {
    return std::string(NSFileManager::readFile(path).view());
}

bool isText(const std::string& content) {
    return isValidUtf8(content) && content.find('\0') == content.npos;
}

/// Whether the copy is no file any more, or ends too early, as a full disk or a power cut leaves it. A
/// shorter file that says something else was changed by somebody.
bool isDamaged(const std::string& stored, const std::string& shipped) {
    if (DamagedFiles::isClosed(stored)) return true;
    // The client reads these few itself.
    if (stored.starts_with(Utils::rootPath() + "/data/sys/") && !isText(content(stored)))
        return isText(content(shipped));
    return NSFileManager::fileSize(stored) < NSFileManager::fileSize(shipped) &&
           content(shipped).starts_with(content(stored));
}

/// Whether the markup goes on to the end of its first element. A mistake of its author's is no damage.
bool goesOnToItsEnd(const std::string& markup) {
    size_t start = 0;
    do start = markup.find('<', start) + 1;
    while (start > 0 && (markup[start] == '?' || markup[start] == '!'));
    const size_t end = markup.find_first_of(" \t\r\n/>", start);
    return start > 0 && end != markup.npos &&
           (markup[end] == '/' || markup.find("</" + markup.substr(start, end - start)) != markup.npos);
}

/// An app whose description can't be read is shown nowhere, and counts as installed all the same.
void setDamagedAppsAside() {
    const std::string apps = Utils::rootPath() + "/apps/";
    for (const std::string& name :
         NSFileManager::contentsOfFolder(apps).value_or(std::vector<std::string>())) {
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

JRef<String*> versionOf(const std::string& description) {
    const auto root = DomParser::parseXmlText(newString(content(description)));
    const auto version = root ? root->selectChildNode("version") : nullptr;
    return version ? version->getText()->trim() : newString("");
}

/// Whether this is the folder of an app that came with the client, and that the user has removed or has a
/// newer version of, from the server.
bool isUnwantedApp(const std::string& name) {
    if (!name.starts_with("apps/") || name.find('/', 5) != std::string::npos) return false;
    const std::string folder = Utils::rootPath() + "/" + name;
    if (!NSFileManager::fileExistsAtPath(folder))
        return NSFileManager::fileExistsAtPath(Utils::removalMark(name.substr(5)));
    const auto description = NSBundle::mainBundle().pathForResource(name + "/config.xml");
    JRef<String*> installed = versionOf(folder + "/config.xml");
    JRef<String*> shipped = description ? versionOf(*description) : installed;
    return Utils::compareVersion(installed, shipped) > 0;
}

/// A file, or all files of a folder, by its name in the bundle. False when one can't be copied.
bool copyShipped(const std::string& name, const std::string& folder, FileBatch& copies) {
    if (isUnwantedApp(name)) return true;
    const std::vector<std::string> contents = NSBundle::mainBundle().contentsOfFolder(name);
    bool isDone = true;
    for (const std::string& one : contents) isDone = copyShipped(name + "/" + one, folder, copies) && isDone;
    if (!contents.empty()) return isDone;
    const auto shipped = NSBundle::mainBundle().pathForResource(name);
    const std::string stored = Utils::getFilePath(newString(folder + name))->str();
    const bool isLost = shipped && isDamaged(stored, *shipped);
    if (isLost && NSFileManager::fileSize(stored).value_or(0) > 0) DamagedFiles::setAside(stored, "");
    if (shipped && (isLost || isOlder(stored, *shipped)))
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
    if (key == "PUSH port") return lacks("PUSH ip");
    if (key.starts_with("VPN ")) return lacks("VPN ip");
    return lacks(key);
}

}  // namespace

bool StartUpFiles::prepareStorage() {
    Utils::claimStorageRoot();
    if (!makeFolders()) return false;
    removeUnfinishedWrites();
    setDamagedAppsAside();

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
