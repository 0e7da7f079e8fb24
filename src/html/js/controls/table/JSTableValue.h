// What scripts see of a table, a row and a cell. Rows and cells can be made with `new` and inserted later.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSTableValue {
  public:
    static const ScriptClass tableClass_;
};

class JSTableRowValue {
  public:
    static const ScriptClass rowClass_;
};

class JSTableColValue {
  public:
    static const ScriptClass cellClass_;
};
