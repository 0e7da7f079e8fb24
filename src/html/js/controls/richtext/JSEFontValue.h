// The script object of rich text. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSEFontValue {
  public:
    static const ScriptClass eFontClass_;
};
