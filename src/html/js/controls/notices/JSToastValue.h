// `new Toast()`: a script shows a short message. All such objects stand for the one toast of the client.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSToastValue {
  public:
    static const ScriptClass toastClass_;
};
