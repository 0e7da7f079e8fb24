#include "html/js/controls/containers/JSSlidingContainerValue.h"

#include "html/js/FieldRows.h"
#include "html/js/controls/containers/JSSlidingItemValue.h"
#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/containers/sliding/SlidingContainerView.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

namespace {

ScriptValue::List getSlidingItems(SlidingContainerView& container) {
    ScriptValue::List items;
    for (const JRef<View*>& item : container.children)
        items.push_back(JSSlidingItemValue::slidingItemClass_.of(item));
    return items;
}

ScriptValue getSlidingItem(SlidingContainerView& container, ScriptCall& call) {
    SlidingItemView* const item = container.getSlidingItemById(call.text(0, 1));
    return item ? JSSlidingItemValue::slidingItemClass_.of(item) : nullptr;
}

bool addSlidingItem(SlidingContainerView& container, ScriptCall& call) {
    const auto* item = call[0].native<JSSlidingItemValue>();
    if (item && call.count() <= 2)
        container.addSlidingItem(item->itemId, item->itemMarkup, call[1].integer(-1));
    return true;
}

bool removeSlidingItemAt(SlidingContainerView& container, ScriptCall& call) {
    return call.count() == 1 && container.removeSlidingItemAt(call[0].integer(-1));
}

}  // namespace

const ScriptClass JSSlidingContainerValue::slidingContainerClass_{
    .name = "SlidingContainer",
    .base = &JSElementValue::elementClass_,
    .properties = {FormRows::disabled(0),
                   id(1),
                   name(2),
                   className(3),
                   {"objName", 4, ReadOnly, "slidingcontainer"},
                   {"selectedIndex // of the item that is shown", 5, Enumerable,
                    [](SlidingContainerView& container) { return container.getSelectedItemIndex(); },
                    [](SlidingContainerView& container, ScriptArgument value) {
                        container.setSelectedPageIndex(value.integer(-1));
                    }},
                   FieldRows::callback<&SlidingContainerView::changeCallback>(
                       6,
                       "onCallback -> function() // after a swipe, or when selectedIndex was written, but "
                       "not when an item was added or removed: ask selectedIndex when you need it")},
    .methods = {{"getSlidingItems() -> SlidingItem[]", getSlidingItems},
                {"getSlidingItem(id) -> SlidingItem or null", getSlidingItem},
                {"addSlidingItem(slidingItem, index?) -> true // at most ten items", addSlidingItem},
                {"removeSlidingItemAt(index) -> boolean", removeSlidingItemAt}},
};
