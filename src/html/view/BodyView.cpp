#include "html/view/BodyView.h"

#include "html/HtmlPage.h"

int BodyView::handleEvent(EventObj& event) {
    return BlockView::handleEvent(event);
}

RectExt BodyView::getViewRectNoMargin() {
    RectExt outer = View::getViewRectNoMargin();
    HtmlPage* page = getPage();
    const RectExt side = page ? page->getLeftContainerRectWithNoMargin() : RectExt();
    if (side.width > 0 && side.height > 0) {
        outer.y = side.y;
        outer.height = side.height;
    }
    return outer;
}

void BodyView::onResume() {}
void BodyView::onStop() {}
