// The "UaaManager" object of every page: tells the usage agent that the page is seen, and of its events.
#pragma once

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptClass.h"

class JSUaaManagerValue : public JSCtrlValue {
  public:
    using JSCtrlValue::JSCtrlValue;
    static const ScriptClass uaaManagerClass_;
};
