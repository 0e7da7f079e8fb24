#include "os/utils/StoredPaths.h"

#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"

JRef<String*> Utils::storedPath(const JRef<String*>& path, std::initializer_list<const char*> folders) {
    const std::string whole = allowedPath(getFilePath(path)->str(), true);
    for (const char* folder : folders) {
        if (whole.starts_with(rootPath() + "/" + folder + "/") && !NSFileManager::isFolder(whole))
            return newString(whole);
    }
    return String::nullString();
}
