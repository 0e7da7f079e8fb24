// The script object of a browser: loads content, steers the web page, runs script in it and answers its
// calls.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSHtmlViewValue {
  public:
    static const ScriptClass browserClass_;
};
