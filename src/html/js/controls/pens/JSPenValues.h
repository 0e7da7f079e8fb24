// The script objects of the fields that are filled by hand.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSHandsignValue {
    static const ScriptClass handsignClass_;
};

struct JSHandWritingValue {
    static const ScriptClass handWritingClass_;
};
