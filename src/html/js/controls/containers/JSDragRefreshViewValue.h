// The script object of a strip for pulling to refresh. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSDragRefreshViewValue {
  public:
    static const ScriptClass dragRefreshClass_;
};
