// A pad of twelve keys and a bar below them, for a pop-up page. It tells the view that opened the page the
// number of the cell that was touched: 0 to 11 row by row, 12 for the bar.
#pragma once

#include "html/view/core/View.h"

class NumberPanelView : public View {
  public:
    explicit NumberPanelView(Element* element) : View(element) {}

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    void onTap(int cell) override;
    bool knowsLongTouch() const override { return false; }
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

  private:
    /// The cells divide the pad as its picture does, which is stretched over it.
    RectExt cellArea(int cell) const;
};
