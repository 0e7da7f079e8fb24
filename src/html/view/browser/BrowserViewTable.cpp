// The tag of embedded web pages.
#include "html/ViewTable.h"
#include "html/view/browser/HtmlView.h"

ViewTable browserViews() {
    return {
        {TagBrowser, make<HtmlView>},
    };
}
