// Rows for script properties that are plain text fields of the native object.
#pragma once

#include <string>

#include "html/js/engine/ScriptClass.h"

namespace TextRows {

template <class Native>
Native ownerOf(std::string Native::*);

/// `member<&VcardInfo::company>("company", 9)`
template <auto Field>
ScriptProperty member(const char* name, int number) {
    using Native = decltype(ownerOf(Field));
    return {name, number, ScriptProperty::Enumerable, [](Native& native) { return native.*Field; },
            [](Native& native, ScriptArgument value) { native.*Field = cText(value.text()); }};
}

}  // namespace TextRows
