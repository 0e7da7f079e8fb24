#include "html/PageFiles.h"

#include "html/HtmlPage.h"
#include "os/utils/Paths.h"

std::string Utils::fileOfPage(HtmlPage& page, const JRef<String*>& link, bool forWriting) {
    const JRef<String*> resolved = page.getUrlPath(link);
    if (isEmpty(resolved)) return {};
    // Any other path is meant as one below the storage root.
    const bool isWhole = resolved->str().starts_with(rootPath() + "/");
    return allowedPath((isWhole ? resolved : getFilePath(resolved))->str(), forWriting);
}

bool Utils::isNameless(const JRef<String*>& link) {
    return isEmpty(link) || link->str().find_first_not_of("./\\") == std::string::npos;
}
