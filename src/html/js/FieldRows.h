// Rows for script properties that are plain fields of the native object.
#pragma once

#include "html/js/engine/ScriptClass.h"

namespace FieldRows {

template <class Native, class Value>
Native* ownerOf(Value Native::*);
template <auto Field>
using Owner = std::remove_pointer_t<decltype(ownerOf(Field))>;

/// `shown<&AppDataInfo::appId>("appid", 3)`: scripts only read it.
template <auto Field>
ScriptProperty shown(const char* line, int number) {
    using Native = Owner<Field>;
    return {line, number, ScriptProperty::Enumerable, [](Native& native) { return native.*Field; }};
}

inline void assign(std::string& field, const JRef<String*>& text) {
    field = cText(text);
}
inline void assign(JRef<String*>& field, const JRef<String*>& text) {
    field = text;
}

/// `text<&VcardInfo::company>("company", 9)`
template <auto Field>
ScriptProperty text(const char* line, int number) {
    using Native = Owner<Field>;
    ScriptProperty row = shown<Field>(line, number);
    row.write = [](Native& native, ScriptArgument value) { assign(native.*Field, value.text()); };
    return row;
}

/// A function that the native object calls later. The property reads as whatever was written last, while only
/// a function replaces the one that is called.
template <auto Field>
ScriptProperty callback(int number, const char* line = "onCallback -> function() // when the user is done") {
    using Native = Owner<Field>;
    return {line, number, ScriptProperty::Enumerable, {}, [](Native& native, ScriptArgument value) {
                if (const ScriptFunction function = value.function()) native.*Field = function;
            }};
}

}  // namespace FieldRows
