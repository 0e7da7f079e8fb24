// The row for a script property that names a function which the native object calls later.
#pragma once

#include "html/js/engine/ScriptClass.h"

/// `callbackRow<TimeWindow, &TimeWindow::callback>(2)`. It reads as whatever was written last, while only a
/// function replaces the one that is called.
template <class Native, ScriptObject Native::*Field>
ScriptProperty callbackRow(int number,
                           const char* line = "onCallback -> function() // when the user is done") {
    return {line, number, ScriptProperty::Enumerable, {}, [](Native& native, ScriptArgument value) {
                if (const ScriptObject function = value.function()) native.*Field = function;
            }};
}
