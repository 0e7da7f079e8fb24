// Properties and methods that the script objects of many form controls have.
#pragma once

#include "html/js/dom/ElementRows.h"
#include "html/view/form/FormControl.h"
#include "markup/AttributeSet.h"

namespace FormRows {

using enum ScriptProperty::Access;

/// A text that the view reads from its element whenever it needs it.
template <int attributeId>
ScriptProperty attribute(const char* name, int number) {
    return {name, number, Enumerable, [](View& view) { return view.getAttribute(attributeId); },
            [](View& view, ScriptArgument text) {
                view.getAttributes()->setAttribute(attributeId, text.text());
            }};
}

/// Such a text that names where a link opens.
template <int attributeId>
ScriptProperty linkTarget(const char* name, int number) {
    ScriptProperty row = attribute<attributeId>(name, number);
    row.read = [](View& view) { return view.getAttributes()->getAttribute_Str(attributeId, "_blank"); };
    return row;
}

/// The object keeps what the script writes; the view never sees it.
inline ScriptProperty ofScript(const char* name, int number) {
    return {name, number, Enumerable};
}

inline ScriptProperty objName(int number, const char* text) {
    return {"objName", number, Enumerable, text};
}

inline ScriptProperty disabled(int number) {
    return {"disabled // whether it can't be used", number, Enumerable,
            [](View& view) { return view.getDisabled(); },
            [](View& view, ScriptArgument flag) { view.setDisabled(flag.boolean(true)); }};
}

inline ScriptProperty readonly(int number) {
    return {"readonly // whether the user can't change it", number, Enumerable,
            [](FormControl& control) { return control.getReadonly(); },
            [](FormControl& control, ScriptArgument flag) { control.setReadonly(flag.boolean(true)); }};
}

inline ScriptProperty value(int number) {
    return {"value // what a form sends", number, Enumerable, [](View& view) { return view.getValue(); },
            [](FormControl& control, ScriptArgument text) { control.setValue(text.text()); }};
}

/// Unknown names become "_blank".
inline ScriptProperty target(int number) {
    return {ElementRows::Target, number, Enumerable, [](FormControl& control) { return control.getTarget(); },
            [](FormControl& control, ScriptArgument name) { control.setTarget(name.text()); }};
}

/// A control tells nothing of its form.
inline ScriptProperty form(int number, ScriptProperty::Access access = ReadOnly) {
    return {"form -> null", number, access, [](View&) { return nullptr; }};
}

inline ScriptProperty type(int number) {
    return {"type // as in the markup", number, ReadOnly,
            [](View& view) { return view.getAttribute(AttrType); }};
}

inline ScriptMethod focus() {
    return {"focus()", [](View& view) { view.setFocus(true); }};
}

inline ScriptMethod blur() {
    return {"blur()", [](View& view) { view.setFocus(false); }};
}

}  // namespace FormRows
