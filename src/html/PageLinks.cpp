#include "html/PageLinks.h"

#include "html/HtmlPage.h"
#include "html/PageFiles.h"
#include "os/net/UrlUtil.h"
#include "os/utils/AppFiles.h"
#include "os/utils/Paths.h"

JRef<String*> Utils::addressOf(const HtmlPage& page) {
    // A choice such as "?sort=name" means the page that offers it.
    if (const HtmlPage* owner = page.panelOf.get()) return addressOf(*owner);
    return UrlUtil::isOnNetwork(cText(page.basePath)) ? page.basePath : page.pageUrl;
}

JRef<String*> Utils::fileForAuthors(const HtmlPage& page) {
    const bool isOnServer = UrlUtil::isOnNetwork(cText(page.basePath));
    return isOnServer && getPageLocation(page.basePath)->equals(page.pageUrl) ? withoutQuery(page.basePath)
                                                                              : page.pageUrl;
}

JRef<String*> Utils::getAbsolutionPath(const JRef<String*>& link, HtmlPage* page) {
    if (!page) return resolveLink(link, nullptr);
    const std::string folder = cText(page->pageFolder);
    const bool isOnServer = UrlUtil::isOnNetwork(folder);
    const bool isOwn =
        link && (link->startsWith("?") || link->startsWith("#") || (isOnServer && isEmpty(link)));
    if (isOwn) {  // the page itself
        const std::string address = folder.empty() ? "" : UrlUtil::baseIn(folder, cText(addressOf(*page)));
        return newString(isOnServer ? UrlUtil::merged(address, link->str()) : address + link->str());
    }
    LinkBase base{page->appId, page->pageFolder, page->themeName};
    if (isOnServer) base.location = newString(UrlUtil::baseIn(folder, ""));
    return resolveLink(link, &base);
}

JRef<String*> Utils::getAbsolutionPath(const char* link, HtmlPage* page) {
    return getAbsolutionPath(newString(link), page);
}

JRef<String*> Utils::getThemeImageAbsolutePath(HtmlPage* page, const JRef<String*>& link) {
    return page ? getThemeImageAbsolutePathByAppid(page->appId, page->themeName, link) : link;
}
