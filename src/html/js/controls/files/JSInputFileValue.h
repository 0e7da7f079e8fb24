// The script object of an input of type "file".
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSInputFileValue {
  public:
    static const ScriptClass fileClass_;
};
