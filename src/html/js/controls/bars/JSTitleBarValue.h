// The script object of a title bar. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSTitleBarValue {
  public:
    static const ScriptClass titleBarClass_;
};
