// The script object of a text line with proposals. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSInputAutoCompleteTextValue {
  public:
    static const ScriptClass autoCompleteClass_;
};
