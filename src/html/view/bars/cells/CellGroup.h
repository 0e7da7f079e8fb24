// Native cells of which one at a time is the current one: a tab bar, a menu bar, a panel of sub-menus. While
// a finger is down the pressed cell stands out in its place.
#pragma once

#include <vector>

#include "html/view/bars/cells/BarCell.h"

class CellGroup : public UIView {
  public:
    explicit CellGroup(const CGRect& frame) : UIView(frame) {}

    /// Of the cell that was made current last; -1 before the first.
    int getSelectIndex() const { return selectIndex_; }
    /// Makes a cell the current one without choosing it. False when there is no such cell.
    bool select(int index);
    /// No cell looks current any more; the index stays.
    void removeSelectStatus();

    // What the cells report.
    /// Not the second tap of a double tap: that would choose once more.
    virtual bool takesTouch(const UITouch& touch) const { return touch.tapCount() == 1; }
    void touchDownWithView(BarCell& cell);
    void touchUp(BarCell& cell);
    void touchCancelled();

  protected:
    void addCell(const std::shared_ptr<BarCell>& cell, UIView& holder);
    /// Makes the first cell current whose entry is marked as selected; false without one.
    bool selectMarked();
    /// A cell has taken its pressed or current look; none when no cell has either.
    virtual void standsOut(BarCell* /*cell*/, CellState) {}
    virtual void selectIndexChanged() {}
    /// The user has chosen the cell. What is done here may end the group's page view.
    virtual void chosen(int index) = 0;

    std::vector<std::shared_ptr<BarCell>> cells_;

  private:
    void show(BarCell* cell, CellState state);

    int selectIndex_ = -1;
    BarCell* current_ = nullptr;
    BarCell* standingOut_ = nullptr;
};
