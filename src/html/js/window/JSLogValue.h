// The "Log" object of page scripts: tagged lines on the console and in a file that holds one day.
#pragma once

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptClass.h"

class JSLogValue : public JSCtrlValue {
  public:
    using JSCtrlValue::JSCtrlValue;
    static const ScriptClass logClass_;
};
