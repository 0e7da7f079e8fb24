// The script object of a panel above or below the body. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSHDivValue {
  public:
    static const ScriptClass hdivClass_;
};
