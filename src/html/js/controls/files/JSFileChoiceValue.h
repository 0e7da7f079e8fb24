// `new FileChoice()`: a script lets the user pick a file and is called back with its path.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSFileChoiceValue {
  public:
    static const ScriptClass fileChoiceClass_;
};
