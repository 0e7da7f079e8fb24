#include "html/view/form/LabelForView.h"

#include "event/EventTypeId.h"
#include "html/HtmlPage.h"
#include "html/ViewRoles.h"
#include "markup/HtmlIds.h"

std::vector<LabelledRole*> LabelForView::controls() const {
    std::vector<LabelledRole*> found;
    HtmlPage* page = getPage();
    const JRef<String*> named = getAttribute(AttrFor);
    if (!page || isEmpty(named)) return found;
    for (View* view : page->viewsById.views(named)) {
        if (auto* control = dynamic_cast<LabelledRole*>(view)) found.push_back(control);
    }
    return found;
}

int LabelForView::handleEvent(EventObj& event) {
    const bool isTouch = event.typeId == EventPenDown || event.typeId == EventPenUp;
    const auto named = isTouch ? controls() : std::vector<LabelledRole*>();
    if (named.empty()) {
        if (event.typeId == EventTouchCancel) penDown = false;
        return LabelView::handleEvent(event);
    }
    const bool wasDown = std::exchange(penDown, event.typeId == EventPenDown);
    if (event.typeId == EventPenUp && wasDown) {
        for (LabelledRole* control : named) control->labelTapped();
    }
    return 1;
}
