// "record": the field of a form that holds a voice memo.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSRecordViewValue {
    static const ScriptClass recordViewClass_;
};
