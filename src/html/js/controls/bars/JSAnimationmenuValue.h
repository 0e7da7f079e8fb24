// The script object of a pop-out menu. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSAnimationmenuValue {
  public:
    static const ScriptClass animationmenuClass_;
};
