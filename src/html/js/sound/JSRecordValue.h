// "Record", from util.getRecord(): records into a file and plays that back. All such objects show the same.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSRecordValue : Object {
    static const ScriptClass recordClass_;
    /// The seconds that a script gives as "maxtime". The log tells when others count.
    static int limitFrom(const JRef<String*>& text);
};
