// What scripts see of a list: the list itself, the provider that feeds it with items, and one item.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSListValue {
  public:
    static const ScriptClass listClass_;
};

/// Its native object is the list too.
class JSDataProviderValue {
  public:
    static const ScriptClass dataProviderClass_;
};

/// Its native object is the outermost view of the item's row.
class JSListItemObjValue {
  public:
    static const ScriptClass itemClass_;
};
