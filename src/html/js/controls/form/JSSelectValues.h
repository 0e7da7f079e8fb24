// The script objects of selects and of their options.
#pragma once

#include "html/js/engine/ScriptClass.h"

/// The native object is an Option, which outlives its list while a script holds it. Its owner hears of
/// changes.
class JSOptionValue {
  public:
    static const ScriptClass optionClass_;
    /// For an "option" element outside a select, which is a view.
    static const ScriptClass optionViewClass_;
    /// An array with a new object for each Option of the list.
    static ScriptValue objectsFor(const ArrayList& options);
};

class JSSelectValue {
  public:
    static const ScriptClass selectClass_;
};

class JSESelectValue {
  public:
    static const ScriptClass eSelectClass_;
};
