#include "html/js/controls/containers/JSScrollValue.h"

#include "html/js/controls/containers/ContainerRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/containers/ScrollContainerView.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

const ScriptClass JSScrollValue::scrollClass_{
    .name = "scroll",
    .base = &JSElementValue::elementClass_,
    .properties =
        {id(0), name(1), innerHtml<ScrollContainerView>(2), className(3), {"objName", 4, ReadOnly, "scroll"}},
    .methods = scrollingAnd({appendMethod<ScrollContainerView>()}),
};
