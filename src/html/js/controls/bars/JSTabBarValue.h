// The script objects of a tab bar, which is its own native object, and of its tabs, which hold their records.
#pragma once

#include "html/js/engine/ScriptClass.h"

class JSTabBarValue {
  public:
    static const ScriptClass tabBarClass_;
};

class JSTabBarCellValue {
  public:
    static const ScriptClass tabClass_;
};
