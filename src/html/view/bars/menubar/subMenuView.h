// The panel with the sub-menus of one menu: in rows of five, or one under the other. It is as large as they
// need.
#pragma once

#include "html/view/bars/cells/CellGroup.h"
#include "html/view/bars/menubar/MenuAttribute.h"

class MenuBarView;

class subMenuView : public CellGroup {
  public:
    subMenuView(MenuBarView& owner, const JRef<MenuAttribute*>& menu);

    bool takesTouch(const UITouch& touch) const override { return touch.tapCount() == 1; }

  private:
    CGSize placeInRows(MenuBarView& owner, int rowHeight);
    CGSize placeInColumn(MenuBarView& owner, int rowHeight);
    /// The widest caption, with room for an icon.
    int getMaxLabelWidth() const;
    void chosen(int index) override;

    WeakRef<MenuBarView> owner_;
    JRef<MenuAttribute*> menu_;
};
