// One tile of a grid. It looks pressed from the touch until a moment after it, then becomes the current one
// and opens its link.
#pragma once

#include <string>

#include "html/view/core/View.h"

class GridView;
class TipView;

class GridCell : public View {
  public:
    explicit GridCell(Element* element);
    ~GridCell() override;

    int index = -1;  // in the grid
    bool isCurrent;

    void createSysView() override;
    void moveToNewPosition(RectExt to) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt) override { return WholeView; }
    void onPressChanged() override;
    void onTap(int part) override;

    bool getIsShowTip() const { return showsTip_; }
    void setIsShowTip(bool shows);
    JRef<String*> getTipText() const { return tipText_; }
    void setTipText(const JRef<String*>& text);
    /// A "cell" element on a line of its own.
    std::string markup(bool isSelected) const;

  private:
    /// Null for a cell that has been taken out of its grid.
    GridView* grid() const;
    void finishTap();
    void drawTip();

    JRef<ImageExt*> icon_;
    JRef<String*> target_;
    JRef<String*> tipText_;
    JRef<TipView*> tip_;
    bool showsTip_;
};
