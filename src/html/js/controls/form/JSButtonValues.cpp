#include "html/js/controls/form/JSButtonValues.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/view/form/ButtonView.h"
#include "html/view/form/CheckBoxView.h"
#include "html/view/form/RadioButtonView.h"
#include "html/view/form/SwitchCtrlView.h"

using namespace ElementRows;
using namespace FormRows;

namespace {

JRef<String*> buttonKind(ButtonView& button) {
    const JRef<String*> type = button.getAttribute(AttrType)->toLowerCase();
    return type->equals("submit") || type->equals("reset") ? type : newString("button");
}

ScriptProperty caption(int number) {
    return {"caption", number, Enumerable, [](TickControl& control) { return control.getCaption(); },
            [](TickControl& control, ScriptArgument text) { control.setCaption(text.text()); }};
}

bool isTicked(TickControl& control) {
    return control.getChecked();
}

void noteIfLocked(const TickControl& control, bool isOn) {
    if (!control.isUsable() && control.getChecked() != isOn)
        noteScriptFault(
            "A locked checkbox or radio button keeps its tick: set \"checked\" before you lock it");
}

void clickRadio(RadioButtonView& radio) {
    radio.setChecked(true);
    radio.execOnClick();
}

void clickBox(CheckBoxView& box) {
    box.setChecked(!box.getChecked());
    box.doClick();
}

}  // namespace

const ScriptClass JSButtonValue::buttonClass_{
    .name = "button",
    .base = &JSElementValue::elementClass_,
    .properties = {disabled(0),
                   form(2),
                   id(3),
                   name(4),
                   type(5),
                   value(6),
                   className(9),
                   {"objName", 10, Enumerable, buttonKind},
                   attribute<AttrOnclick>("onclick", 7),
                   linkTarget<AttrTarget>(Target, 8)},
    .methods = {blur(), {"click()", [](ButtonView& button) { button.imitateClick(); }}, focus()},
};

const ScriptClass JSRadioButtonValue::radioButtonClass_{
    .name = "radio",
    .base = &JSElementValue::elementClass_,
    .properties = {disabled(0),
                   form(2),
                   id(3),
                   name(4),
                   type(5),
                   value(6),
                   caption(7),
                   attribute<AttrAlt>("alt", 8),
                   {"checked", 9, Enumerable, isTicked,
                    [](RadioButtonView& radio, ScriptArgument flag) {
                        noteIfLocked(radio, flag.boolean(true));
                        radio.setChecked(flag.boolean(true));
                    }},
                   {"defaultChecked // as in the markup", 10, Enumerable,
                    [](RadioButtonView& radio) { return radio.getDefaultChecked() ? "true" : "false"; }},
                   className(11),
                   objName(12, "radio"),
                   ofScript("dir", 13),
                   ofScript("lang", 14),
                   ofScript("title", 15),
                   attribute<AttrOnclick>("onclick", 16),
                   target(17)},
    .methods = {blur(), {"click()", clickRadio}, focus()},
};

const ScriptClass JSCheckBoxValue::checkBoxClass_{
    .name = "checkbox",
    .base = &JSElementValue::elementClass_,
    .properties = {disabled(0),
                   form(2),
                   id(3),
                   name(4),
                   type(5),
                   value(6),
                   caption(7),
                   {"checked", 9, Enumerable, isTicked,
                    [](CheckBoxView& box, ScriptArgument flag) {
                        noteIfLocked(box, flag.boolean(false));
                        box.setChecked(flag.boolean(false));
                    }},
                   className(11),
                   objName(12, "checkbox"),
                   attribute<AttrOnclick>("onclick", 16),
                   target(17)},
    .methods = {blur(), {"click()", clickBox}, focus()},
};

const ScriptClass JSSwitchCtrlValue::switchCtrlClass_{
    .name = "switchctrl",
    .base = &JSElementValue::elementClass_,
    .construct = [](ScriptCall&) -> Object* { return nullptr; },
    .properties = {disabled(0),
                   {"form", 1, ReadOnly},
                   id(2),
                   name(3),
                   {"type", 4, ReadOnly},
                   value(5),
                   attribute<AttrOnclick>("onclick", 6),
                   target(7),
                   className(9),
                   {"checked", 8, Enumerable, [](SwitchCtrlView& control) { return control.isOn(); },
                    [](SwitchCtrlView& control, ScriptArgument flag) { control.setOn(flag.boolean(true)); }},
                   objName(10, "switch")},
    .methods = {{"click()", [](SwitchCtrlView& control) { control.onClick(); }}},
};
