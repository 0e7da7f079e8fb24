#include "html/PageFiles.h"

#include "html/HtmlPage.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"

std::string Utils::fileOfPage(HtmlPage& page, const JRef<String*>& link, bool forWriting) {
    const JRef<String*> resolved = page.getUrlPath(link);
    if (isEmpty(resolved)) return {};
    // Any other path is meant as one below the storage root.
    const bool isWhole = resolved->str().starts_with(rootPath() + "/");
    return allowedPath((isWhole ? resolved : getFilePath(resolved))->str(), forWriting);
}

bool Utils::isNameless(const HtmlPage* page, const JRef<String*>& link, const std::string& path) {
    if (isEmpty(link) || link->str().find_first_not_of("./\\") == std::string::npos) return true;
    const std::string app = page ? getCurrentAppPath(page->appId) : "";
    return !app.empty() && normalizedPath(path + "/") == app + "/";
}
