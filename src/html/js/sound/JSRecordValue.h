// "Record", from util.getRecord(): records into a file and plays that back. All such objects show the same.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSRecordValue : Object {
    static const ScriptClass recordClass_;
};
