// The script objects of the controls that hold a text, a date or a time. The native object is the view
// itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

/// A line for text or a password.
class JSInputTextValue {
  public:
    static const ScriptClass textClass_;
};

class JSTextAreaValue {
  public:
    static const ScriptClass textAreaClass_;
};

class JSHiddenValue {
  public:
    static const ScriptClass hiddenClass_;
};

class JSDateViewValue {
  public:
    static const ScriptClass dateViewClass_;
};

class JSTimeValue {
  public:
    static const ScriptClass timeClass_;
};
