#include "html/view/lists/ListRow.h"

#include "html/ViewFactory.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/FormControl.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "platform/views/UIView.h"

namespace {
/// Keeps the text that a view's element points into.
struct ElementSource {
    JRef<HtmlDocument*> document;
};
}  // namespace

JRef<ListRow*> ListRow::create(View& list, Element& content, Margins margins) {
    content.parent = list.element.get();
    const JRef<View*> view = ViewFactory::create(&content);
    if (!view) return nullptr;
    // An element without a name: the row belongs to the page, but no script or style finds it.
    const JRef<Element*> own = new Element(list.element->getDocument(), nullptr, 0, 0);
    JRef<ListRow*> row = new ListRow(own.get(), margins);
    row->parent = &list;
    row->children.push_back(view);
    view->setParent(row.get());
    std::set<const Element*> fields;
    for (Field* field : viewsBelow<Field>(*row)) fields.insert(dynamic_cast<View&>(*field).getElement());
    row->noteFields(content, fields);
    return row;
}

/// An input whose type an item has changed keeps its place, also where that makes it no field.
void ListRow::noteFields(Element& within, const std::set<const Element*>& fields) {
    if (within.tagId == TagInput || within.tagId == TagObject || fields.contains(&within))
        fields_.emplace_back(&within);
    for (int i = 0; i < within.getElementCount(); ++i) noteFields(*within.getElement(i), fields);
}

std::vector<Field*> ListRow::fields() {
    std::vector<Field*> found(fields_.size());
    for (Field* field : viewsBelow<Field>(*this)) {
        const int place = placeOfField(dynamic_cast<View&>(*field).getElement());
        if (place >= 0) found[place] = field;
    }
    return found;
}

int ListRow::placeOfField(const Element* element) const {
    const auto found = std::ranges::find(fields_, element, &JRef<Element*>::get);
    return found == fields_.end() ? -1 : static_cast<int>(found - fields_.begin());
}

void ListRow::exchange(View& control, View& other) {
    const JRef<View*> keptControl = &control, keptOther = &other;
    const JRef<HtmlDocument*> own = control.element->getDocument(), others = other.element->getDocument();
    control.attachment<ElementSource>().document = others;
    other.attachment<ElementSource>().document = own;
    std::swap(control.element, other.element);
    std::swap(control.attributes, other.attributes);

    const auto placeOf = [](const JRef<View*>& view) {
        return std::ranges::find(static_cast<BlockView*>(view->parent)->children, view);
    };
    std::iter_swap(placeOf(keptControl), placeOf(keptOther));
    std::swap(control.parent, other.parent);

    control.defaultValue = other.defaultValue;
    if (control.disabled != other.disabled) control.setDisabled(other.disabled);
    if (auto* field = dynamic_cast<FormControl*>(&control); field && field->readonly != other.readonly)
        field->setReadonly(other.readonly);
    control.resetAllAttrsAndStyle(true);
    control.markForLayout(true);
}

int ListRow::fit(int width) {
    if (width == rect.width && !getIsNeedLayout() && !isSomeChildNeedLayout()) return rect.height;
    View& view = content();
    if (width != rect.width) {
        view.markForLayout(true);
        needsNativeViews_ = true;
    }
    rect.width = width;  // of which the content may take a share
    if (margins_ == KeepsSideMargins || !view.isDisplayed()) {
        setchildSize(children.front(), width, SizeNotSet);
    } else {
        view.setSize(width, SizeNotSet, view.style.getStyleWidth(width), view.getStyleHeight(0));
    }
    if (view.style.getStyleWidth(width) == SizeFillRest && view.isDisplayed()) {
        view.setSize(width, SizeNotSet, width - view.marginLeft - view.marginRight, view.getStyleHeight(0));
    }
    view.rect.x = view.marginLeft;
    view.rect.y = 0;
    view.clearLayoutMarks();
    clearLayoutMarks();
    rect = {0, 0, width, view.rect.height};
    contentWidth = rect.width;
    contentHeight = rect.height;
    hasMoved_ = true;
    return rect.height;
}

void ListRow::prepare(int width) {
    fit(width);
    if (std::exchange(needsNativeViews_, false)) {
        needSysView();
        createSysView();
    } else if (hasMoved_) {
        moveToNewPosition(rect, true);
    }
    hasMoved_ = false;
}

bool ListRow::isInTable() const {
    const UIView* cell = sysView ? sysView->superview() : nullptr;
    return cell && cell->superview();
}

// To the views in the row, whatever the table does with it is scrolling.
PointExt ListRow::GetContentOffSet() {
    if (!parent || !parent->sysView || !sysView || !sysView->isDescendantOfView(parent->sysView.get()))
        return {};
    const CGPoint corner = sysView->convertPointToView({}, parent->sysView.get());
    return {-static_cast<int>(corner.x), -static_cast<int>(corner.y)};
}

void ListRow::resetAllAttrsAndStyle(bool force) {
    content().resetAllAttrsAndStyle(force);
    content().markForLayout(true);
    needsNativeViews_ = true;
}
