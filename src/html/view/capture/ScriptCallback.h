// A script's "onCallback": it reads as whatever was written last, while only a function replaces the one that
// is called.
#pragma once

#include "html/js/engine/ScriptValue.h"

struct ScriptCallback {
    ScriptValue written;
    ScriptObject function;

    /// On a copy, as the function may replace itself.
    void call() const { ScriptObject(function).call(); }
};
