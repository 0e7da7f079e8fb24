// The native cell of one tab.
#pragma once

#include "html/view/bars/cells/BarCell.h"

class TabBarView;

class tabBarCell : public BarCell {
  public:
    /// Trapezium tabs are so much higher than their strip, which cuts their lower corners off.
    static constexpr int HiddenFoot = 20;

    tabBarCell(const CGRect& frame, TabBarView& bar, const JRef<BarEntry*>& tab);

    void setState(CellState state) override;

  private:
    void createMixhStyle(CGFloat height);

    unsigned borderColor_;
    unsigned borderCurrentColor_;
};
