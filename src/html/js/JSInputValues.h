// The script objects of the controls in forms. The native object is the view itself.
#pragma once

#include "html/js/ScriptClass.h"

/// A line for text or a password.
class JSInputTextValue {
  public:
    static const ScriptClass textClass_;
};

class JSCheckBoxValue {
  public:
    static const ScriptClass checkBoxClass_;
};
