// The script object of one page of a paged container. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSPageValue {
  public:
    static const ScriptClass pageClass_;
};
