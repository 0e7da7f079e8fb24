// The script objects of a tree and of its items. Each look-up of an item makes a new object for it.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSTreeValue {
  public:
    static const ScriptClass treeClass_;
};

class JSTreeItemValue {
  public:
    static const ScriptClass treeItemClass_;
};
