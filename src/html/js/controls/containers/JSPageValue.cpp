#include "html/js/controls/containers/JSPageValue.h"

#include "html/js/controls/containers/ContainerRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/containers/paged/PageControlView.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

const ScriptClass JSPageValue::pageClass_{
    .name = "page",
    .base = &JSElementValue::elementClass_,
    .properties = {id(0),
                   innerHtml<DivView>(1),
                   className(2),
                   {"objName", 3, ReadOnly, "page"},
                   {"isShow // whether it is the one that its container shows", 4, ReadOnly,
                    [](PageControlView& page) { return page.getIsShow(); }}},
    .methods = scrollingAnd(
        {appendMethod<DivView>(),
         {"show()", [](PageControlView& page) { page.show(); }},
         {"refresh() // loads it anew from its address", [](PageControlView& page) { page.refresh(); }}}),
};
