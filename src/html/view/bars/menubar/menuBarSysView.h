// The native view of a menu bar: up to ten menus that share its width, over a highlight behind one of them.
#pragma once

#include "html/view/bars/cells/CellGroup.h"

class MenuBarView;

class menuBarSysView : public CellGroup {
  public:
    menuBarSysView(const CGRect& frame, MenuBarView& owner);

    /// Neither the second touch of a double tap, nor one while a panel opens.
    bool takesTouch(const UITouch& touch) const override;

  private:
    void standsOut(BarCell* cell, CellState state) override;
    void chosen(int index) override;

    WeakRef<MenuBarView> owner_;
    std::shared_ptr<UIView> menuBackView_;
};
