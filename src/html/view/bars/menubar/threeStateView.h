// The native cell of a menu in its bar, or of a sub-menu in its panel.
#pragma once

#include "html/view/bars/cells/BarCell.h"

/// What a cell shows. Bars have the first three.
enum SHOWTYPE { MenuIcon = 0, MenuText = 1, MenuIconAbove = 2, MenuIconLeft = 3 };

class threeStateView : public BarCell {
  public:
    threeStateView(const CGRect& frame, View& bar, const JRef<BarEntry*>& entry, SHOWTYPE showType);
};
