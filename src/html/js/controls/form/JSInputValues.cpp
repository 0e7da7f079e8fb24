#include "html/js/controls/form/JSInputValues.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/form/HiddenView.h"
#include "html/view/form/date/DateView.h"
#include "html/view/form/text/InputTextView.h"
#include "html/view/form/text/TextAreaView.h"

using namespace ElementRows;
using namespace FormRows;

namespace {

ScriptProperty defaultValue(int number) {
    return {"defaultValue // what a reset brings back", number, Enumerable,
            [](TextControl& control) { return control.defaultValue; },
            [](TextControl& control, ScriptArgument text) { control.setDefaultValue(text.text()); }};
}

ScriptProperty prompt(int number) {
    return {"prompt", number, Enumerable, [](TextControl& control) { return control.getPrompt(); },
            [](TextControl& control, ScriptArgument text) { control.setPrompt(text.text()); }};
}

ScriptProperty promptColor(int number) {
    return {"promptcolor", number, Enumerable, [](TextControl& control) { return control.getPromptColor(); },
            [](TextControl& control, ScriptArgument text) { control.setPromptColor(text.text()); }};
}

/// Such a row whose text the script can't change.
ScriptProperty fixed(ScriptProperty row) {
    row.write = {};
    return row;
}

/// Such a row that reads otherwise than it was written.
ScriptProperty readBy(ScriptProperty row, ScriptProperty::Reader reader) {
    row.read = reader;
    return row;
}

void selectNothing(View&) {}

void startEditing(TextControl& control) {
    control.setShowFocus();
}

std::vector<ScriptProperty> pickerRows(const char* kind, ScriptProperty valueRow) {
    return {id(3),
            name(4),
            className(8),
            ofScript("dir", 10),
            ofScript("lang", 11),
            ofScript("title", 12),
            disabled(0),
            {"form", 2, ReadOnly},
            valueRow,
            attribute<AttrAlt>("alt", 7),
            objName(9, kind)};
}

}  // namespace

const ScriptClass JSInputTextValue::textClass_{
    .name = "text",
    .base = &JSElementValue::elementClass_,
    .properties = {disabled(0),
                   attribute<AttrAlt>("alt", 10),
                   defaultValue(9),
                   form(2),
                   id(3),
                   name(4),
                   type(5),
                   value(6),
                   readonly(7),
                   {"size // has no effect: use style.width", 8, Enumerable,
                    [](InputTextView& line) { return std::to_string(line.getSize()); },
                    [](InputTextView& line, ScriptArgument text) { line.setSize(text.text()); }},
                   className(11),
                   {"objName", 12, Enumerable,
                    [](InputTextView& line) { return line.isPassword() ? "password" : "text"; }},
                   ofScript("dir", 13),
                   ofScript("lang", 14),
                   ofScript("title", 15),
                   ofScript("onchange", 16),
                   ofScript("ontextchanged", 17),
                   fixed(attribute<AttrLicon>("licon", 18)),
                   attribute<AttrLiconhref>("liconhref", 19),
                   linkTarget<AttrLicontarget>("licontarget", 20),
                   fixed(attribute<AttrRicon>("ricon", 21)),
                   attribute<AttrRiconhref>("riconhref", 22),
                   linkTarget<AttrRicontarget>("ricontarget", 23),
                   {"hideborder", 24, Enumerable, [](InputTextView& line) { return line.isHideborder(); },
                    [](InputTextView& line, ScriptArgument flag) { line.setHideborder(flag.boolean(true)); }},
                   prompt(25),
                   promptColor(26),
                   readBy(
                       attribute<AttrSiptype>(
                           "siptype // 'num' for the keyboard with numbers; read, it is a Chinese text", 27),
                       [](InputTextView& line) { return line.getSiptype(); }),
                   readBy(attribute<AttrInputlimit>("inputlimit // 'digit' or 'num'", 28),
                          [](InputTextView& line) { return line.getInputlimit(); }),
                   {"maxlength // in characters", 29, Enumerable,
                    [](InputTextView& line) { return std::to_string(line.getMaxLength()); },
                    [](InputTextView& line, ScriptArgument text) { line.setMaxLength(text.text()); }}},
    .methods = {blur(),
                focus(),
                {"select() // has no effect", selectNothing},
                {"getRealvalue() -> text // what the user has typed, whatever scripts have written since",
                 [](InputTextView& line) { return line.getRealvalue(); }},
                {"setFocus() // opens the keyboard, which focus doesn't. What is typed is added to the text: "
                 "show a value that is to be replaced as the prompt",
                 startEditing}},
};

const ScriptClass JSTextAreaValue::textAreaClass_{
    .name = "textarea",
    .base = &JSElementValue::elementClass_,
    .properties = {{"cols", 0, Enumerable, [](TextAreaView& area) { return std::to_string(area.getCols()); },
                    [](TextAreaView& area, ScriptArgument count) { area.setCols(count.integer(0)); }},
                   defaultValue(1),
                   disabled(2),
                   form(4, Enumerable),
                   id(5),
                   {"name -> text or null // as in the markup", 6, ReadOnly,
                    [](View& area) {
                        return isEmpty(area.getName()) ? ScriptValue(nullptr) : area.getName();
                    }},
                   readonly(7),
                   {"rows", 8, Enumerable, [](TextAreaView& area) { return std::to_string(area.getRows()); },
                    [](TextAreaView& area, ScriptArgument count) { area.setRows(count.integer(0)); }},
                   {"type", 9, Enumerable, "textarea"},
                   value(10),
                   ofScript("onchange", 16),
                   className(11),
                   objName(12, "textarea"),
                   prompt(17),
                   promptColor(18)},
    .methods = {blur(),
                focus(),
                {"select() // has no effect", selectNothing},
                {"setFocus() // opens the keyboard, which focus doesn't", startEditing}},
};

const ScriptClass JSHiddenValue::hiddenClass_{
    .name = "hidden",
    .base = &JSElementValue::elementClass_,
    .properties = {form(0),
                   id(1),
                   name(2),
                   type(3),
                   {"value", 4, Enumerable, [](HiddenView& hidden) { return hidden.getValue(); },
                    [](HiddenView& hidden, ScriptArgument text) { hidden.setValue(text.text()); }},
                   attribute<AttrAlt>("alt", 5),
                   className(6),
                   objName(7, "hidden"),
                   ofScript("dir", 8),
                   ofScript("lang", 9),
                   ofScript("title", 10)},
};

const ScriptClass JSDateViewValue::dateViewClass_{
    .name = "dateview",
    .base = &JSElementValue::elementClass_,
    .properties =
        pickerRows("date", {"value", 6, Enumerable, [](DateView& date) { return date.getValue(); },
                            [](DateView& date, ScriptArgument text) { date.setValue(text.text(), true); }}),
    .methods = {blur(), focus()},
};

const ScriptClass JSTimeValue::timeClass_{
    .name = "time",
    .base = &JSElementValue::elementClass_,
    .properties = pickerRows("time", value(6)),
    .methods = {blur(), focus()},
};
