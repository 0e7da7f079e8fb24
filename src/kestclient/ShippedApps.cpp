#include "kestclient/ShippedApps.h"

#include <algorithm>

#include "os/base/Logger.h"
#include "os/files/AppFolder.h"
#include "os/utils/Apps.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "os/xml/DomParser.h"
#include "os/xml/MarkupFault.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"

namespace {

std::string recordPath() {
    return Utils::rootPath() + "/data/sys/shipped/apps.plist";
}

std::string copyOf(const std::string& id) {
    return Utils::rootPath() + "/data/tmp/shipped/" + id;
}

/// Of an app by its folder's name.
std::string idOf(const std::string& name) {
    return newString(name.substr(name.rfind('/') + 1))->toLowerCase()->str();
}

/// Calls with the name and the path of each file below a folder of the bundle.
template <class Take>
bool eachFile(const std::string& name, const Take& take) {
    const std::vector<std::string> contents = NSBundle::mainBundle().contentsOfFolder(name);
    for (const std::string& one : contents)
        if (!eachFile(name + "/" + one, take)) return false;
    const auto path = contents.empty() ? NSBundle::mainBundle().pathForResource(name) : std::nullopt;
    return !path || NSFileManager::isFolder(*path) || take(name, *path);
}

/// Differs where two releases ship different files.
std::string releaseOf(const std::string& name) {
    std::string files;
    eachFile(name, [&files](const std::string& file, const std::string& path) {
        const auto date = NSFileManager::modificationDate(path);
        files += file + " " + std::to_string(NSFileManager::fileSize(path).value_or(0)) + " " +
                 std::to_string(date ? int64_t(date->timeIntervalSince1970()) : 0) + "\n";
        return true;
    });
    // Some packagers give all files one date.
    if (const auto description = NSBundle::mainBundle().pathForResource(name + "/config.xml"))
        files += NSFileManager::readFile(*description).view();
    return Utils::md5(newString(files))->toString()->str();
}

JRef<String*> versionOf(const std::string& description) {
    // A deployment's folder may be named as it is typed, and hold links: no page's way leads there.
    const JRef<String*> text = newString(std::string(NSFileManager::readFile(description).view()));
    const auto root = DomParser::parseXmlText(text);
    if (!root && !isEmpty(text)) Utils::logMarkupFault(newString(description), text);
    const auto version = root ? root->selectChildNode("version") : nullptr;
    return version ? version->getText()->trim() : newString("");
}

/// Earlier clients have noted no version of what was removed: this one stays away, and the next may come.
void noteRemovedVersion(const std::string& name) {
    const std::string mark = Utils::removalMark(idOf(name));
    const auto description = NSBundle::mainBundle().pathForResource(name + "/config.xml");
    if (description && NSFileManager::fileSize(mark) == 0)
        NSFileManager::writeFile(mark, versionOf(*description)->str());
}

}  // namespace

ShippedApps::ShippedApps() : releases_(PropertyList::readDictionary(recordPath())) {}

bool ShippedApps::isWanted(const std::string& name, const std::string& release) const {
    const std::string id = idOf(name), folder = Utils::getCurrentAppPath(newString(id));
    const auto description = NSBundle::mainBundle().pathForResource(name + "/config.xml");
    // A download that was still under way makes the folder anew, but no app.
    const std::string mark = Utils::removalMark(id);
    if (!Utils::isAppExist(newString(id)) && NSFileManager::fileExistsAtPath(mark)) {
        // What the user has removed stays so until a higher version comes with the client.
        JRef<String*> removed = newString(std::string(NSFileManager::readFile(mark).view()));
        JRef<String*> offered = description ? versionOf(*description) : removed;
        if (Utils::compareVersion(removed, offered) < 0) return true;
        KEST_LOG(LogInfo, "%s has been removed: only a higher version than \"%s\" brings it back", id.c_str(),
                 removed->c_str());
        return false;
    }
    if (NSFileManager::isMissing(folder)) return true;
    const bool isComplete = !description || !NSFileManager::isMissing(folder + "/config.xml");
    if (isComplete && releases_[id].text() == release) return false;
    JRef<String*> installed = versionOf(folder + "/config.xml");
    JRef<String*> shipped = description ? versionOf(*description) : installed;
    if (!isComplete || Utils::compareVersion(installed, shipped) <= 0) return true;
    KEST_LOG(LogInfo, "%s stays as it is: version \"%s\" is installed, and \"%s\" comes with the client",
             id.c_str(), installed->c_str(), shipped->c_str());
    return false;
}

bool ShippedApps::prepare(const std::string& name) {
    noteRemovedVersion(name);
    const std::string id = idOf(name), release = releaseOf(name);
    const bool isListedTwice = std::ranges::find(copied_, id) != copied_.end();
    if (isListedTwice || !isWanted(name, release)) return true;
    const bool isDone = eachFile(name, [&](const std::string& file, const std::string& path) {
        const std::string copy = copyOf(id) + file.substr(name.size());
        return NSFileManager::createFolder(copy.substr(0, copy.rfind('/'))) &&
               NSFileManager::copyFile(path, copy);
    });
    if (!isDone) {
        NSFileManager::removeItem(copyOf(id));  // half an app on a full disk would leave it full
        KEST_LOG(LogError, "Copy %s ERROR", name.c_str());
        return false;
    }
    // A folder that holds no file yet, or a file that lies beside the apps.
    if (!NSFileManager::isFolder(copyOf(id))) {
        NSFileManager::removeItem(copyOf(id));
        return true;
    }
    copied_.push_back(id);
    releases_.set(id, release);
    return true;
}

bool ShippedApps::putInPlace() {
    const bool isDone = std::ranges::all_of(copied_, [](const std::string& id) {
        const std::string folder = Utils::getCurrentAppPath(newString(id));
        const bool isNew = NSFileManager::isMissing(folder);
        return (isNew || AppFolder::addOldFiles(folder, copyOf(id))) &&
               AppFolder::replace(copyOf(id), folder);
    });
    return isDone && (copied_.empty() || releases_.write(recordPath()));
}
