// The script objects of the controls in forms. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

/// A line for text or a password.
class JSInputTextValue {
  public:
    static const ScriptClass textClass_;
};

class JSCheckBoxValue {
  public:
    static const ScriptClass checkBoxClass_;
};

class JSHiddenValue {
  public:
    static const ScriptClass hiddenClass_;
};

class JSButtonValue {
  public:
    static const ScriptClass buttonClass_;
};

class JSFormValue {
  public:
    static const ScriptClass formClass_;
};
