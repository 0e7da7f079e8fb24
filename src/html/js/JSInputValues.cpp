#include "html/js/JSInputValues.h"

#include "html/js/ElementRows.h"
#include "html/js/JSElementValue.h"
#include "html/view/CheckBoxView.h"
#include "html/view/InputTextView.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

namespace {

ScriptProperty disabled(int number) {
    return {"disabled", number, Enumerable, [](View& view) { return view.getDisabled(); },
            [](View& view, ScriptArgument value) { view.setDisabled(value.boolean(true)); }};
}

void focus(View& view) {
    view.setFocus(true);
}

void blur(View& view) {
    view.setFocus(false);
}

}  // namespace

const ScriptClass JSInputTextValue::textClass_{
    .name = "text",
    .base = &JSElementValue::elementClass_,
    .properties = {disabled(0),
                   id(1),
                   name(2),
                   {"value", 3, Enumerable, [](InputTextView& line) { return line.getValue(); },
                    [](InputTextView& line, ScriptArgument value) { line.setValue(value.text()); }},
                   className(4),
                   {"objName", 5, ReadOnly,
                    [](InputTextView& line) {
                        return line.getCtrlName()->equals("password") ? "password" : "text";
                    }}},
    .methods = {{"blur", 0, blur},
                {"focus", 0, focus},
                {"select", 0, [](View&) {}},
                {"setFocus", 0, [](InputTextView& line) { line.setShowFocus(); }}},
};

const ScriptClass JSCheckBoxValue::checkBoxClass_{
    .name = "checkbox",
    .base = &JSElementValue::elementClass_,
    .properties = {disabled(0),
                   id(1),
                   name(2),
                   {"value", 3, Enumerable, [](View& box) { return box.getValue(); }},
                   {"checked", 4, Enumerable, [](CheckBoxView& box) { return box.getChecked(); },
                    [](CheckBoxView& box, ScriptArgument value) { box.setChecked(value.boolean(false)); }},
                   className(5),
                   {"objName", 6, ReadOnly, "checkbox"}},
    .methods = {{"blur", 0, blur}, {"focus", 0, focus}},
};
