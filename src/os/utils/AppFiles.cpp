#include "os/utils/AppFiles.h"

#include "os/net/UrlUtil.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

std::string Utils::fileOfApp(const std::string& appId, std::string path) {
    constexpr std::string_view scheme = "res:";
    path = UrlUtil::withPlainScheme(std::move(path));
    if (path.starts_with(scheme)) path.erase(0, scheme.size());
    if (!isSingleName(appId)) return {};
    const std::string folder = normalizedPath(rootPath() + "/apps/" + appId + "/");
    const std::string file = normalizedPath(folder + path);
    return file.starts_with(folder) ? allowedPath(file) : std::string();
}

JRef<String*> Utils::withoutQuery(const JRef<String*>& path) {
    const size_t end = path ? path->str().find_first_of("?#") : std::string::npos;
    return end == std::string::npos || isFileExist(path) ? path : newString(path->str().substr(0, end));
}
