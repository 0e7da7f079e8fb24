#include "html/js/controls/bars/JSAnimationmenuValue.h"

#include "html/js/controls/containers/ContainerRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/bars/radial/AnimationMenuView.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

const ScriptClass JSAnimationmenuValue::animationmenuClass_{
    .name = "Animationmenu",
    .base = &JSElementValue::elementClass_,
    .properties = {{"objName", 0, Enumerable, "animationmenu"}, id(1), innerHtml<AnimationMenuView>(2)},
};
