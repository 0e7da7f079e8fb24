// "XMLHttpRequest" for page scripts. Its native object is a WebRequestHolder.
#pragma once

#include "html/js/ScriptClass.h"
#include "html/js/WebRequestHolder.h"

class JSXMLHttpRequestValue {
  public:
    static const ScriptClass xMLHttpRequestClass_;
};
