// What scripts see of a toggle.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSToggleViewValue {
  public:
    static const ScriptClass toggleClass_;
};
