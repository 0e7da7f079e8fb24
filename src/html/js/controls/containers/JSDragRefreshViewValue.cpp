#include "html/js/controls/containers/JSDragRefreshViewValue.h"

#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/containers/refresh/DragRefreshView.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

const ScriptClass JSDragRefreshViewValue::dragRefreshClass_{
    .name = "dragrefresh",
    .base = &JSElementValue::elementClass_,
    .properties = {id(0),
                   {"objName", 1, ReadOnly, "dragrefresh"},
                   {"disabled // whether it can't be used", 2, Enumerable,
                    [](View& strip) { return strip.disabled; },
                    [](View& strip, ScriptArgument value) { strip.setDisabled(value.boolean(true)); }}},
    .methods = {{"setDisplay(ignored...) // ends the refreshing",
                 [](DragRefreshView& strip) { strip.setPullViewShow(false); }}},
};
