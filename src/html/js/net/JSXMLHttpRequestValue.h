// "XMLHttpRequest" for page scripts. Its native object is a WebRequestHolder.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSXMLHttpRequestValue {
  public:
    static const ScriptClass xMLHttpRequestClass_;
};
