// The script object of a form. Every look-up of a form gives the same object while that lives.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSFormValue {
  public:
    static const ScriptClass formClass_;
};
