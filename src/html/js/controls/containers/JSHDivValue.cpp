#include "html/js/controls/containers/JSHDivValue.h"

#include "html/js/controls/containers/ContainerRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/containers/refresh/HDivView.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

const ScriptClass JSHDivValue::hdivClass_{
    .name = "hdiv",
    .base = &JSElementValue::elementClass_,
    .construct = [](ScriptCall&) -> Object* { return nullptr; },  // an object that stands for no panel
    .properties = {id(0),
                   name(1),
                   {"className", 2, Enumerable},
                   {"objName", 3, ReadOnly, "hdiv"},
                   {"isup // whether it lies above the body, not below", 4, ReadOnly,
                    [](HDivView& panel) { return panel.getType() == 1; }},
                   innerHtml<DivView>(5),
                   {"onscroll // the script that runs when it is pulled out", 6, Enumerable,
                    [](HDivView& panel) { return panel.getOnScroll(); },
                    [](HDivView& panel, ScriptArgument value) { panel.setOnScroll(value.text()); }}},
};
