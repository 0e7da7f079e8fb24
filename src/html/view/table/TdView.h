// A cell of a table, "td" or "th": a block within the table's padding and border. The table paints it, unless
// it stays in sight while the table scrolls, or holds something that needs a native view.
#pragma once

#include "html/view/core/BlockView.h"
#include "html/view/table/TableGrid.h"
#include "os/image/ImageExt.h"

class TableView;
class TrView;

class TdView : public BlockView {
  public:
    explicit TdView(Element* element) : BlockView(element) {}

    CellPlace place;  // when the grid was last built

    void setParent(View* newParent) override;
    void initCssProperties() override { hasReadImage_ = false; }
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override {
        return axis == 0 ? contentWidth : axis == 1 ? contentHeight : 0;
    }
    void createSysView() override;
    std::shared_ptr<UIView> needSysView() override;
    std::shared_ptr<UIView> parentSysView() override;
    void moveToNewPosition(RectExt to) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    JRef<String*> toXml() override;

    /// Null for a cell that belongs to none.
    TrView* row() const;
    TableView* table() const;
    /// Into the place, as they are written.
    void readSpans();
    /// Puts into the style how the content stands in the cell: as the cell's attributes say, else as the row
    /// does, else as the cell's style does, else left and in the middle.
    void setAlign();
    /// After a layout without a width: more room would change nothing.
    bool isOneLineOfText() const { return isOneLineOfText_; }
    /// What it takes for no word in it to break.
    int leastWidth(Whole whole = Whole::Words) const;

    // For scripts.
    JRef<String*> toInnerHTML() const;
    void setInnerHtml(const JRef<String*>& markup);

  protected:
    bool alwaysNeedsSysView() const override;

  private:
    void placeNativeView();
    int inset() const;

    JRef<ImageExt*> image_;
    bool hasReadImage_ = false;
    bool isOneLineOfText_ = false;
    bool overflows_ = false;  // the content is higher than the cell, and has to be cut off
};
