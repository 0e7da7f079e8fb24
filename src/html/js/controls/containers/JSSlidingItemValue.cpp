#include "html/js/controls/containers/JSSlidingItemValue.h"

#include "html/js/controls/containers/ContainerRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/containers/sliding/SlidingItemView.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

const ScriptClass JSSlidingItemValue::slidingItemClass_{
    .name = "SlidingItem",
    .base = &JSElementValue::elementClass_,
    .properties = {{"disabled // always false", 0, ReadOnly, [](View& item) { return item.getDisabled(); }},
                   {"id", 1, Enumerable, [](View& item) { return item.getID(); },
                    [](View& item, ScriptArgument value) { item.setID(value.text()); }},
                   name(2),
                   className(3),
                   {"objName", 4, ReadOnly, "slidingitem"},
                   {"index // its place, from 0", 5, ReadOnly,
                    [](SlidingItemView& item) { return item.getPage() ? item.getIndex() : -1; }},
                   innerHtml<DivView>(6)},
};

const ScriptClass JSSlidingItemValue::looseItemClass_{
    .name = "SlidingItem",
    .construct = [](ScriptCall&) { return new JSSlidingItemValue; },
    .properties = {{"disabled", 0, Enumerable},
                   {"id", 1, Enumerable, [](JSSlidingItemValue& item) { return item.itemId; },
                    [](JSSlidingItemValue& item, ScriptArgument value) { item.itemId = value.text(); }},
                   {"className", 3, Enumerable},
                   {"objName", 4, ReadOnly, "slidingitem"},
                   {"index // its place, from 0", 5, Enumerable},
                   {"innerHTML // the markup inside", 6, Enumerable,
                    [](JSSlidingItemValue& item) { return item.itemMarkup; },
                    [](JSSlidingItemValue& item, ScriptArgument value) { item.itemMarkup = value.text(); }}},
};
