#include "os/utils/StoredPaths.h"

#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"

JRef<String*> Utils::storedPath(const JRef<String*>& path, std::initializer_list<const char*> folders) {
    const std::string root = rootPath(), written = getFilePath(path)->str();
    for (const char* folder : folders) {
        const std::string inside = std::string("/") + folder + "/";
        // The storage root may have moved since the path was written.
        const size_t start = written.starts_with(root + inside) ? root.size() : written.find(inside);
        if (start == std::string::npos) continue;
        const std::string whole = allowedPath(root + written.substr(start), true);
        if (whole.starts_with(root + inside) && !NSFileManager::isFolder(whole)) return newString(whole);
    }
    return String::nullString();
}
