// The script object of a page's header. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSHeaderValue {
  public:
    static const ScriptClass headerClass_;
};
