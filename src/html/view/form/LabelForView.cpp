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

int LabelForView::partAt(PointExt point) {
    return controls().empty() ? LabelView::partAt(point) : Controls;
}

void LabelForView::onTap(int part) {
    if (part != Controls) return LabelView::onTap(part);
    for (LabelledRole* control : controls()) control->labelTapped();
}
