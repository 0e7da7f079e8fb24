// The property "onCallback" of the script objects that open a screen and are called back.
#pragma once

#include "html/js/engine/ScriptClass.h"

/// For a native class with a ScriptCallback of that name.
template <class Native>
ScriptProperty callbackRow(int number) {
    return {"onCallback", number, ScriptProperty::Enumerable,
            [](Native& native) { return native.onCallback.written; },
            [](Native& native, ScriptArgument value) {
                native.onCallback.written = value.value();
                if (const ScriptObject function = value.function()) native.onCallback.function = function;
            }};
}
