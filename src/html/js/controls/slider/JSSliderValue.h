// The script object of a slider. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSSliderValue {
  public:
    static const ScriptClass sliderClass_;
};
