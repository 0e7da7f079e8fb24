// "ApplicationInfo" for page scripts: one app, installed or offered by the server. Nothing can be written.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSApplicationValue {
    /// An array with an object for each AppDataInfo of the list.
    static ScriptValue listOf(const ArrayList& apps);

    /// The native object is the AppDataInfo itself.
    static const ScriptClass applicationInfoClass_;
};
