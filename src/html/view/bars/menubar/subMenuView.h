// The panel with the sub-menus of one menu: in rows of five, or one under the other. It is as large as they
// need, and scrolls where the page has less room.
#pragma once

#include "html/view/bars/cells/CellGroup.h"
#include "html/view/bars/menubar/MenuAttribute.h"
#include "platform/scroll/UIScrollView.h"

class MenuBarView;

class subMenuView : public CellGroup {
  public:
    subMenuView(MenuBarView& owner, const JRef<MenuAttribute*>& menu);

    void setFrame(const CGRect& frame) override;

  private:
    CGSize placeInRows(MenuBarView& owner, int rowHeight);
    CGSize placeInColumn(MenuBarView& owner, int rowHeight);
    /// The widest caption, with room for an icon.
    int getMaxLabelWidth() const;
    void chosen(int index) override;

    WeakRef<MenuBarView> owner_;
    JRef<MenuAttribute*> menu_;
    std::shared_ptr<UIScrollView> scrollView_;
};
