#include "html/PageLinks.h"

#include "html/HtmlPage.h"
#include "os/utils/Paths.h"

JRef<String*> Utils::getAbsolutionPath(const JRef<String*>& link, HtmlPage* page) {
    if (!page) return resolveLink(link, nullptr);
    const LinkBase base{page->appId, page->pageFolder, page->themeName};
    return resolveLink(link, &base);
}

JRef<String*> Utils::getAbsolutionPath(const char* link, HtmlPage* page) {
    return getAbsolutionPath(newString(link), page);
}

JRef<String*> Utils::getThemeImageAbsolutePath(HtmlPage* page, const JRef<String*>& link) {
    return page ? getThemeImageAbsolutePathByAppid(page->appId, page->themeName, link) : link;
}
