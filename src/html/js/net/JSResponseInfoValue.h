// The object that tells a page's authentication callbacks what the server answered.
#pragma once

#include "html/js/engine/ScriptValue.h"

class JSResponseInfoValue : public Object {
  public:
    /// A new object for CallJSFunction; it reads the authentication manager's last answer.
    static ScriptValue create();
    static const ScriptClass responseInfoClass_;
};
