#include "html/view/form/LabelForView.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/ViewRoles.h"
#include "html/view/core/ViewTree.h"
#include "html/view/lists/ListRow.h"
#include "markup/HtmlIds.h"

LabelForView::LabelForView(Element* element) : LabelView(element) {
    if (element) MarkupNotes::addSkipped(*element);
}

std::vector<JRef<View*>> LabelForView::controls() const {
    std::vector<JRef<View*>> found;
    HtmlPage* page = getPage();
    const JRef<String*> named = getAttribute(AttrFor);
    if (!page || isEmpty(named)) return found;
    for (View* view : page->viewsById.views(named)) {
        if (dynamic_cast<LabelledRole*>(view)) found.emplace_back(view);
    }
    // All rows of a list have the ids of its template: the label means the control beside it.
    const auto* row = viewAbove<ListRow>(*this);
    const auto isElsewhere = [row](const JRef<View*>& view) { return viewAbove<ListRow>(*view) != row; };
    if (row && !std::ranges::all_of(found, isElsewhere)) std::erase_if(found, isElsewhere);
    return found;
}

int LabelForView::partAt(PointExt point) {
    return controls().empty() ? LabelView::partAt(point) : Controls;
}

void LabelForView::onTap(int part) {
    if (part != Controls) return LabelView::onTap(part);
    // The link of one control may remove the next.
    for (const JRef<View*>& control : controls()) dynamic_cast<LabelledRole&>(*control).labelTapped();
}
