#include "html/js/controls/form/JSInputValues.h"

#include "conn/DirectFormSubmitInfo.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/form/ButtonView.h"
#include "html/view/form/CheckBoxView.h"
#include "html/view/form/FormView.h"
#include "html/view/form/HiddenView.h"
#include "html/view/form/InputTextView.h"
#include "markup/AttributeSet.h"

using enum ScriptProperty::Access;
using namespace ElementRows;

namespace {

ScriptProperty disabled(int number) {
    return {"disabled", number, Enumerable, [](View& view) { return view.getDisabled(); },
            [](View& view, ScriptArgument value) { view.setDisabled(value.boolean(true)); }};
}

/// A text that the view reads from its element whenever it needs it.
template <int attributeId>
ScriptProperty attribute(const char* name, int number) {
    return {name, number, Enumerable, [](View& view) { return view.getAttribute(attributeId); },
            [](View& view, ScriptArgument value) {
                view.getAttributes()->setAttribute(attributeId, value.text());
            }};
}

/// A control tells nothing of its form.
ScriptProperty form(int number) {
    return {"form", number, ReadOnly, [](View&) { return nullptr; }};
}

ScriptProperty type(int number) {
    return {"type", number, ReadOnly, [](View& view) { return view.getAttribute(AttrType); }};
}

/// A list of {type, name, value}.
ScriptValue submitData(FormView& form) {
    ScriptValue::List fields;
    const JRef<ArrayList*> data = form.getSubmitData();
    for (int i = 0; i < data->length(); ++i) {
        const auto& field = *data->at<DirectFormSubmitInfo*>(i);
        std::string value;
        for (const char c : field.value->str()) {
            if (c == '"')
                value += "&quot;";
            else if (c == '\'')
                value += "&apos;";
            else
                value += c;
        }
        fields.push_back(ScriptValue::Record{
            {"type", std::to_string(field.type)}, {"name", field.name}, {"value", value}});
    }
    return fields;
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

const ScriptClass JSHiddenValue::hiddenClass_{
    .name = "hidden",
    .base = &JSElementValue::elementClass_,
    .properties = {form(0),
                   id(1),
                   name(2),
                   {"type", 3, ReadOnly, "hidden"},
                   {"value", 4, Enumerable, [](HiddenView& hidden) { return hidden.getValue(); },
                    [](HiddenView& hidden, ScriptArgument value) { hidden.setValue(value.text()); }},
                   attribute<AttrAlt>("alt", 5),
                   className(6),
                   {"objName", 7, ReadOnly, "hidden"},
                   {"dir", 8, Enumerable},
                   {"lang", 9, Enumerable},
                   {"title", 10, Enumerable}},
};

const ScriptClass JSButtonValue::buttonClass_{
    .name = "button",
    .base = &JSElementValue::elementClass_,
    .properties = {disabled(0),
                   form(2),
                   id(3),
                   name(4),
                   type(5),
                   {"value", 6, Enumerable, [](ButtonView& button) { return button.getValue(); },
                    [](ButtonView& button, ScriptArgument value) { button.setValue(value.text()); }},
                   className(9),
                   {"objName", 10, ReadOnly,
                    [](ButtonView& button) {
                        const JRef<String*> type = button.getAttribute(AttrType)->toLowerCase();
                        return type->equals("submit") || type->equals("reset") ? type : newString("button");
                    }},
                   attribute<AttrOnclick>("onclick", 7),
                   {"target", 8, Enumerable, [](ButtonView& button) { return button.getTarget(); },
                    [](ButtonView& button, ScriptArgument value) { button.setTarget(value.text()); }}},
    .methods = {{"blur", 0, blur},
                {"click", 0, [](ButtonView& button) { button.imitateClick(); }},
                {"focus", 0, focus}},
};

const ScriptClass JSFormValue::formClass_{
    .name = "form",
    .base = &JSElementValue::elementClass_,
    .hasOneObject = true,
    .properties = {attribute<AttrAction>("action", 0),
                   attribute<AttrEnctype>("enctype", 1),
                   id(2),
                   {"length", 3, Enumerable,
                    [](FormView& form) { return std::to_string(form.getChildViews()); }},
                   attribute<AttrMethod>("method", 4),
                   name(5),
                   {"target", 6, Enumerable, [](FormView& form) { return form.getTarget(); },
                    [](FormView& form, ScriptArgument value) { form.setTarget(value.text()); }},
                   {"isHideProcess", 7, Enumerable, [](FormView& form) { return form.getHideProcess(); },
                    [](FormView& form, ScriptArgument value) { form.setHideProcess(value.text()); }},
                   {"urltype", 8, Enumerable, [](View& form) { return form.getAttribute(AttrUrltype); },
                    [](View& form, ScriptArgument value) {
                        form.getAttributes()->setAttribute(AttrUrltype, value.text()->trim());
                    }},
                   attribute<AttrFilename>("filename", 9),
                   className(10),
                   {"objName", 11, ReadOnly, "form"}},
    .methods = {{"reset", 0, [](FormView& form) { form.reset(); }},
                {"submit", 0, [](FormView& form) { form.submit(); }},
                {"previewSubmit", 1,
                 [](FormView& form, ScriptCall& call) { form.previewSubmit(call.text(0, 1)); }},
                {"getSubmitData", 0, submitData}},
};
