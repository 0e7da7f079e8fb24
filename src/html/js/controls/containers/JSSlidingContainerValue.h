// The script object of a sliding container. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSSlidingContainerValue {
  public:
    static const ScriptClass slidingContainerClass_;
};
