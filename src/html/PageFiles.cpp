#include "html/PageFiles.h"

#include "html/HtmlPage.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Paths.h"

std::string Utils::fileOfPage(HtmlPage& page, const JRef<String*>& link, bool forWriting) {
    JRef<String*> resolved = page.getUrlPath(link);
    if (forWriting) resolved = withExactName(resolved, link);
    if (isEmpty(resolved)) return {};
    // Any other path is meant as one below the storage root.
    const bool isWhole = resolved->str().starts_with(rootPath() + "/");
    return allowedPath((isWhole ? resolved : getFilePath(resolved))->str(), forWriting);
}

JRef<String*> Utils::withExactName(const JRef<String*>& path, const JRef<String*>& link) {
    const std::string whole = cText(path);
    std::string text = UrlUtil::withPlainScheme(cText(link));
    while (text.ends_with('/')) text.pop_back();
    size_t before = text.find_last_of("/\\");
    if (before == std::string::npos) before = text.find(text.starts_with("res:{") ? '}' : ':');
    const std::string name = text.substr(before + 1);
    if (whole.empty() || name.find('%') == std::string::npos || whole.ends_with(name)) return path;
    return newString(whole.substr(0, whole.rfind('/') + 1) + name);
}
