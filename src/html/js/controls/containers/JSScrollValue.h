// The script object of a scroll container. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSScrollValue {
  public:
    static const ScriptClass scrollClass_;
};
