// `new TimeWindow()`: a script asks the user for a date or a time.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSTimeWindowValue {
  public:
    static const ScriptClass timeWindowClass_;
};
