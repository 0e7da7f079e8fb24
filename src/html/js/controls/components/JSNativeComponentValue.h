// The script object of a native component: get, set and call reach the component, with texts only.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSNativeComponentValue {
  public:
    static const ScriptClass nativeComponentClass_;
};
