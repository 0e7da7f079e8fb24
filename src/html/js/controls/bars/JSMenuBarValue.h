// The script objects of a menu bar, which is its own native object, and of its menus, which hold their
// records.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSMenuBarValue {
  public:
    static const ScriptClass menuBarClass_;
};

class JSMenuCellValue {
  public:
    static const ScriptClass menuClass_;
};
