#include "html/view/core/BaseView.h"

#include "html/HtmlPage.h"
#include "markup/HtmlIds.h"

BaseView::BaseView(Element* of) : View(of) {
    HtmlPage* page = getPage();
    const JRef<String*> folder = getAttribute(AttrHref);
    if (!page || isEmpty(folder)) return;
    JRef<String*>& own = page->state<FolderBeforeBase>().folder;
    if (!own) own = page->pageFolder;
    page->pageFolder = page->getUrlPath(folder);
}

SizeExt BaseView::setSize(int, int, int, int) {
    return {0, 0};
}
