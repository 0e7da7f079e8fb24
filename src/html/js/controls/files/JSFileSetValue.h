// The script object of a list of attachments, which hands out one for each of its items.
#pragma once

#include "html/js/engine/ScriptClass.h"

/// A file of the list.
class JSFileItemValue {
  public:
    static const ScriptClass fileItemClass_;
};

class JSFileSetValue {
  public:
    static const ScriptClass fileSetClass_;
};
