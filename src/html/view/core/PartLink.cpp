#include "html/view/core/PartLink.h"

#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "markup/Element.h"
#include "os/utils/Paths.h"

PartLink PartLink::of(const Element& element) {
    return of(element, AttrHref, AttrTarget, AttrUrltype, AttrFilename);
}

PartLink PartLink::of(const Element& element, int hrefId, int targetId, int urltypeId, int filenameId) {
    return {element.getAttribute(hrefId), element.getAttribute(targetId), element.getAttribute(urltypeId),
            element.getAttribute(filenameId)};
}

void PartLink::open(View& source) const {
    // Without a kind of its own the link would take that of the view's element.
    const JRef<String*> path = source.getPath(href, isEmpty(urltype) ? newString("page") : urltype);
    const JRef<HtmlPage*> page = source.getPage();
    if (isEmpty(path) || !page) return;
    const PartLink own = *this;  // the script of an edit that is told now may replace the part, or the view
    const JRef<View*> kept = &source;
    HtmlPage::tellChangeBefore(source);
    if (source.getPage() != page.get() || source.popContextmenu(path)) return;
    source.urltype = own.urltype;
    source.filename = own.filename;
    page->handleLinkOpen(Utils::getAttributeLink(path, own.target, source.getAppId()), &source, false);
}
