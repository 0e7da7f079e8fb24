#include "os/utils/AppFiles.h"

#include "os/net/UrlUtil.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

std::string Utils::fileOfApp(std::string appId, std::string path) {
    path = UrlUtil::withPlainScheme(std::move(path));
    if (const size_t end = path.find('}'); path.starts_with("res:{") && end != std::string::npos) {
        appId = cText(appIdFrom(newString(path.substr(5, end - 5))));
        path.erase(0, end + 1);
    } else if (path.starts_with("res:")) {
        path.erase(0, 4);
    }
    if (!isSingleName(appId)) return {};
    const std::string folder = normalizedPath(rootPath() + "/apps/" + appId + "/");
    const std::string file = normalizedPath(folder + path);
    return file.starts_with(folder) ? allowedPath(file) : std::string();
}

JRef<String*> Utils::withoutQuery(const JRef<String*>& path) {
    const size_t end = path ? path->str().find_first_of("?#") : std::string::npos;
    return end == std::string::npos || isFileExist(path) ? path : newString(path->str().substr(0, end));
}
