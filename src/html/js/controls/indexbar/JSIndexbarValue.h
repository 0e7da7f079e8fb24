// The script object of a list with an index. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSIndexbarValue {
  public:
    static const ScriptClass indexbarClass_;
};
