#include "html/js/controls/lists/JSToggleViewValue.h"

#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/lists/ToggleView.h"

using enum ScriptProperty::Access;

namespace {

template <ToggleView::Text Which>
ScriptProperty text(const char* name, int number) {
    return {name, number, Enumerable, [](ToggleView& toggle) { return toggle.getText(Which); },
            [](ToggleView& toggle, ScriptArgument value) { toggle.setText(Which, value.text()); }};
}

template <ToggleView::Text Which>
ScriptProperty currentText(const char* name, int number) {
    return {name, number, Enumerable, [](ToggleView& toggle) { return toggle.getCurrentText(Which); },
            [](ToggleView& toggle, ScriptArgument value) { toggle.setCurrentText(Which, value.text()); }};
}

template <ToggleView::Side Which>
ScriptProperty link(const char* name, int number) {
    return {name, number, Enumerable, [](ToggleView& toggle) { return toggle.getIconHref(Which); },
            [](ToggleView& toggle, ScriptArgument value) { toggle.setIconHref(Which, value.text()); }};
}

}  // namespace

const ScriptClass JSToggleViewValue::toggleClass_{
    .name = "toggle",
    .base = &JSElementValue::elementClass_,
    .properties = {ElementRows::id(0),
                   {"objName", 1, ReadOnly, "toggle"},
                   ElementRows::name(2),
                   ElementRows::className(3),
                   {"selected // whether its view is shown", 4, Enumerable,
                    [](ToggleView& toggle) { return toggle.isSelected(); },
                    [](ToggleView& toggle, ScriptArgument value) {
                        toggle.setSelected(value.boolean(false), true);
                    }},
                   text<ToggleView::Caption>("caption", 5),
                   currentText<ToggleView::Caption>("currentcaption // while its view is shown", 6),
                   text<ToggleView::RightCaption>("rcaption", 7),
                   currentText<ToggleView::RightCaption>("currentrcaption", 8),
                   text<ToggleView::RightIconText>("ricontext", 9),
                   currentText<ToggleView::RightIconText>("currentricontext", 10),
                   link<ToggleView::Left>("iconhref // the link of the icon", 11),
                   link<ToggleView::Right>("riconhref", 12)},
};
