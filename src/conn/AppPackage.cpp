#include "conn/AppPackage.h"

#include <mutex>

#include "os/base/Logger.h"
#include "os/files/AppFolder.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "os/xml/MarkupFault.h"
#include "os/zip/vantroZipArchive.h"

namespace {

JRef<DomElement*> parseFile(const std::string& path) {
    const NSData text = NSFileManager::readFile(path);
    if (!text) return nullptr;
    const JRef<String*> markup = newString(std::string(text.view()));
    const JRef<DomElement*> root = DomParser::parseXmlText(markup);
    if (!root) Utils::logMarkupFault(newString(path), markup);
    return root;
}

JRef<DomElement*> descriptionIn(const std::string& folder) {
    return parseFile(folder + "/config.xml");
}

std::string versionOf(const JRef<DomElement*>& description) {
    const JRef<DomElement*> version = description ? description->selectChildNode("version") : nullptr;
    return version ? version->getText()->trim()->str() : std::string();
}

/// Puts right what would part the app from its next version. False when that can't be written.
bool mendDescription(const std::string& folder, const std::string& installed, std::optional<bool> isDemo) {
    const JRef<DomElement*> next = descriptionIn(folder);
    if (!next) return true;
    bool isMended = false;
    // No list offers the next version of an app that has none: it keeps that of the installed one.
    if (const std::string version = versionOf(descriptionIn(installed));
        !version.empty() && versionOf(next).empty()) {
        KEST_LOG(LogWarn, "The package for %s has no <version>: it counts as %s", installed.c_str(),
                 version.c_str());
        JRef<DomElement*> element = next->selectChildNode("version");
        if (!element) {
            element = new DomElement;
            element->name = newString("version");
            next->appendChild(element);
        }
        element->setText(newString(version));
        isMended = true;
    }
    // Apps of the demo centre are only shown there, and send to its server. Whose an app is depends on who
    // has given it: a mark left from its trial there would lead real orders there, too.
    if (isDemo && *isDemo != (*next->getAttribute("isdemo") == "true")) {
        if (!*isDemo)
            KEST_LOG(LogWarn, "isdemo doesn't count in an app from your own server: %s", installed.c_str());
        next->setAttribute("isdemo", *isDemo ? "true" : "false");
        isMended = true;
    }
    return !isMended || next->toXmlFile(newString(folder + "/config.xml"));
}

/// Also where an old file stands.
void makeFolder(const std::string& folder) {
    if (NSFileManager::isFolder(folder) || folder.empty()) return;
    makeFolder(folder.substr(0, folder.rfind('/')));
    if (NSFileManager::kindOf(folder) == NSFileManager::Kind::File) NSFileManager::removeItem(folder);
    NSFileManager::createFolder(folder);
}

/// The file or folder goes to the new place; a folder that is there keeps what the moved one doesn't hold.
bool moveInto(const std::string& from, const std::string& to) {
    using Kind = NSFileManager::Kind;
    const Kind source = NSFileManager::kindOf(from), target = NSFileManager::kindOf(to);
    if (source == Kind::None || source == Kind::Unknown || target == Kind::Unknown) return false;
    if (source == Kind::File) {
        if (target == Kind::Folder) NSFileManager::removeItem(to);
        makeFolder(to.substr(0, to.rfind('/')));
        return rename(from.c_str(), to.c_str()) == 0;
    }
    if (target != Kind::Folder) NSFileManager::removeItem(to);
    const auto names = NSFileManager::contentsOfFolder(from);
    if (!names || !NSFileManager::createFolder(to)) return false;
    return std::all_of(names->begin(), names->end(),
                       [&](const std::string& name) { return moveInto(from + "/" + name, to + "/" + name); });
}

/// Folder and path joined, or nothing when that leads out of the folder.
std::string inside(const std::string& folder, const std::string& path) {
    const std::string joined = Utils::normalizedPath(folder + "/" + path);
    return joined.starts_with(folder + "/") && joined.size() > folder.size() + 1 ? joined : std::string();
}

}  // namespace

bool AppPackage::install() const {
    if (!Utils::isSingleName(appId)) return false;
    static std::mutex oneAtATime;  // a second one for the same app would copy what this one replaces
    const std::lock_guard lock(oneAtATime);
    const std::string unpacked = workFolder + "/package";
    const std::string next = onlyChanges ? workFolder + "/app" : unpacked;
    NSFileManager::removeItem(workFolder);

    vantroZipArchive archive;
    bool good = archive.UnzipOpenFile(file) && archive.UnzipFileTo(unpacked, true);
    good = good && isForThisApp(unpacked, !onlyChanges && !mayBeNameless);
    const auto brought = NSFileManager::filesBelow(next);
    good = good && (isUpdate || !onlyChanges);
    good = good && (!keepsOldFiles || AppFolder::addOldFiles(appFolder, next));
    auto old = NSFileManager::filesBelow(next);  // those of the installed app
    good = good && brought && old;
    if (good) std::erase_if(*old, [&](const auto& file) { return brought->contains(file.first); });
    good = good && (!onlyChanges || processIncrementFileCopy(unpacked, next));
    // Changes may have taken the description away, and no list would show the app any more.
    good = good && isForThisApp(next, !mayBeNameless);
    good = good && mendDescription(next, appFolder, isDemo);
    good = good && (!isUpdate || NSFileManager::isFolder(appFolder));
    good = good && AppFolder::replace(next, appFolder, keepsOldFiles ? &*old : nullptr);
    NSFileManager::removeItem(workFolder);
    return good;
}

/// A package that describes another app would overwrite this one.
bool AppPackage::isForThisApp(const std::string& folder, bool needsDescription) const {
    const JRef<DomElement*> description = descriptionIn(folder);
    const JRef<DomElement*> id = description ? description->selectChildNode("appid") : nullptr;
    const bool isRight = id ? id->getText()->trim()->equalsIgnoreCase(appId.c_str()) : !needsDescription;
    if (!isRight)
        KEST_LOG(LogError, "The package of %s needs a config.xml with that appid at its top", appId.c_str());
    return isRight;
}

bool AppPackage::processIncrementFileCopy(const std::string& changes, const std::string& app) const {
    const JRef<DomElement*> root = parseFile(changes + "/diff.xml");
    if (!root || !root->getName()->equalsIgnoreCase("diff")) return false;
    const auto each = [&root](const char* name, auto&& apply) {
        const JRef<ArrayList*> entries = root->selectChildNodes(name);
        for (int i = 0; i < entries->length(); ++i) {
            std::string path = entries->at<DomElement*>(i)->getText()->trim()->str();
            std::ranges::replace(path, '\\', '/');  // as in the archive
            if (!path.empty() && !apply(path)) return false;
        }
        return true;
    };
    bool isWhole = true;  // asked first, as a folder takes its files along
    each("add", [&](const std::string& path) {
        if (!NSFileManager::isMissing(inside(changes, path))) return true;
        KEST_LOG(LogWarn, "The package of %s lacks %s, which its diff.xml adds", appId.c_str(), path.c_str());
        isWhole = false;
        return true;
    });
    // What is deleted and added ends up with the package's version.
    const bool good = each("delete",
                           [&](const std::string& path) {
                               const std::string target = inside(app, path);
                               NSFileManager::removeItem(target);
                               return !target.empty();
                           }) &&
                      each("add", [&](const std::string& path) {
                          const std::string source = inside(changes, path), target = inside(app, path);
                          if (source.empty() || target.empty()) return false;
                          return NSFileManager::isMissing(source) || moveInto(source, target);
                      });
    // Last: the server goes by it when it makes the next difference. Without one the whole app comes next.
    const std::string manifest = changes + AppFolder::Manifest;
    return good &&
           (!isWhole || NSFileManager::isMissing(manifest) || moveInto(manifest, app + AppFolder::Manifest));
}
