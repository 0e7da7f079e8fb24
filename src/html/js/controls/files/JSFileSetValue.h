// The script object of a list of attachments, which hands out one for each of its items.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSFileSetValue {
  public:
    static const ScriptClass fileSetClass_;
    static const ScriptClass fileItemClass_;
};
