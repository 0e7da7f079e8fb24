// The script objects of the controls that are clicked. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSButtonValue {
  public:
    static const ScriptClass buttonClass_;
};

class JSRadioButtonValue {
  public:
    static const ScriptClass radioButtonClass_;
};

class JSCheckBoxValue {
  public:
    static const ScriptClass checkBoxClass_;
};

/// Scripts can make one with `new`, which has no view.
class JSSwitchCtrlValue {
  public:
    static const ScriptClass switchCtrlClass_;
};
