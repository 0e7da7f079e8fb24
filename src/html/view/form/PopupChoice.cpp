#include "html/view/form/PopupChoice.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "os/base/Integer.h"

void reportChoice(View& source, int index) {
    HtmlPage* page = source.getPage();
    View* opener = page ? page->openerView.get() : nullptr;
    if (!opener) return;
    PopupFinishEvent chosen(new Integer(index));
    chosen.page = page;
    chosen.sourceView = &source;
    opener->handleEvent(chosen);
}
