// The script object of a page's footer. The native object is the view itself.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSFooterValue {
  public:
    static const ScriptClass footerClass_;
};
