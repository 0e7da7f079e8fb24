// Which paths may be reached: those inside the storage root, but for its private folder, and the bundle.
#include <limits.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstdlib>

#include "os/db/DataBase.h"
#include "os/utils/DatabasePath.h"
#include "os/utils/Paths.h"
#include "os/utils/PrivateFolder.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"

namespace {

constexpr char PrivateFolder[] = "/.private";  // listings leave out names with a dot

/// Whole components are compared: "/a/bc" does not lie in "/a/b".
bool isInside(const std::string& path, const std::string& folder) {
    if (folder.empty() || path.compare(0, folder.size(), folder) != 0) return false;
    return path.size() == folder.size() || path[folder.size()] == '/' || folder.back() == '/';
}

std::string withoutEndSlash(std::string path) {
    while (path.size() > 1 && path.back() == '/') path.pop_back();
    return path;
}

/// Where a normalised path really leads: what exists of it with its links followed, then the rest.
std::string followed(const std::string& path) {
    std::string existing = withoutEndSlash(path), rest;
    char real[PATH_MAX];
    const auto isFound = [&] { return realpath(existing.c_str(), real) != nullptr; };
    while (!isFound() && (errno == ENOENT || !isFound())) {  // a disk may fail once
        if (errno != ENOENT) return {};  // a loop of links, or a folder that may not be read
        struct stat link;
        if (lstat(existing.c_str(), &link) == 0 || errno != ENOENT) {
            if (isFound()) break;  // another thread has just made it
            return {};             // a link that leads nowhere yet, or the disk fails to tell
        }
        const size_t slash = existing.rfind('/');
        if (slash == std::string::npos) return {};
        rest = existing.substr(slash) + rest;
        existing.resize(slash);
        if (existing.empty()) return rest;
    }
    return (std::string(real) == "/" ? std::string() : real) + rest;
}

/// The storage root is asked for with every file.
const std::string& followedRoot() {
    thread_local std::string asked, real;
    const std::string root = Utils::rootPath();
    if (asked != root || real.empty()) {
        real = followed(root);
        asked =
            NSFileManager::fileExistsAtPath(root) ? root : std::string();  // its folders may still be links
    }
    return real;
}

std::string passed(const std::string& path, bool forWriting) {
    const std::string normal = Utils::allowedName(path);
    if (normal.empty()) return {};
    const std::string real = followed(normal), root = followedRoot();
    if (isInside(real, root + PrivateFolder)) return {};
    if (isInside(real, root)) return forWriting && withoutEndSlash(real) == root ? std::string() : normal;
    const NSBundle& bundle = NSBundle::mainBundle();
    // Nor the folder that it lies in, which could be copied or packed.
    if (forWriting || Utils::isForClientAlone(real) || real == followed(bundle.extraFolder())) return {};
    for (const std::string& folder : {bundle.bundlePath(), bundle.extraFolder()}) {
        if (!folder.empty() && isInside(real, followed(folder))) return normal;
    }
    return {};
}

}  // namespace

std::string Utils::normalizedPath(const std::string& path) {
    std::vector<std::string_view> parts;
    const std::string_view text = path;
    const bool absolute = !text.empty() && text[0] == '/';
    for (size_t i = 0; i < text.size();) {
        const size_t end = std::min(text.find('/', i), text.size());
        const std::string_view part = text.substr(i, end - i);
        i = end + 1;
        if (part.empty() || part == ".") continue;
        if (part != "..")
            parts.push_back(part);
        else if (!parts.empty() && parts.back() != "..")
            parts.pop_back();
        else if (!absolute)
            parts.push_back(part);
    }
    std::string result = absolute ? "/" : "";
    for (const std::string_view part : parts) result.append(part) += '/';
    const bool keepsSlash = !text.empty() && text.back() == '/';
    if (!parts.empty() && !keepsSlash) result.pop_back();
    return result;
}

std::string Utils::privateFolder() {
    return rootPath() + PrivateFolder;
}

bool Utils::isForClientAlone(const std::string& path) {
    return path.ends_with("/deploymentkeys.plist");
}

std::string Utils::allowedName(const std::string& path) {
    if (path.empty() || path[0] != '/' || path.find('\0') != std::string::npos) return {};
    std::string normal = normalizedPath(path);
    if (isInside(normal, privateFolder())) return {};
    const NSBundle& bundle = NSBundle::mainBundle();
    for (const std::string& folder : {rootPath(), bundle.bundlePath(), bundle.extraFolder()}) {
        if (isInside(normal, folder)) return normal;
    }
    return {};
}

std::string Utils::allowedPath(const std::string& path, bool forWriting) {
    const std::string file = passed(path, forWriting);
    if (!file.empty()) DataBase::bringHome(file);
    return file;
}

std::string Utils::allowedDatabase(const std::string& path) {
    return passed(path, /*forWriting=*/true);
}

bool Utils::isSingleName(const std::string& name) {
    return !name.empty() && name != "." && name != ".." &&
           name.find_first_of(std::string_view("/\\\0", 3)) == name.npos;
}
