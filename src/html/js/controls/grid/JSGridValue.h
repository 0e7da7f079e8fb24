// What scripts see of a grid and of its cells.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSGridValue {
  public:
    static const ScriptClass gridClass_;
};

class JSGridCellValue {
  public:
    static const ScriptClass cellClass_;
};
