// A row of a table; its children are its cells. It has no native view. Its rectangle reaches as far down as
// its cells do, into the next rows when they span them.
#pragma once

#include "html/view/core/BlockView.h"
#include "os/image/ImageExt.h"

class TableView;
class TdView;

class TrView : public BlockView {
  public:
    explicit TrView(Element* element) : BlockView(element) {}

    int rowIndex = 0;   // among the shown rows, when the grid was last built
    int number = 0;     // among all rows, as scripts count
    int ownHeight = 0;  // without what reaches into the next rows

    void setParent(View* newParent) override;
    void initCssProperties() override;
    void createSysView() override;
    std::shared_ptr<UIView> needSysView() override;
    void moveToNewPosition(RectExt) override { moveChildsToNewPosition(); }
    void moveChildsToNewPosition() override;
    using View::Container;
    bool Container(int x, int y) const override;

    /// Null for a row that belongs to none.
    TableView* table() const;
    bool isShown() const { return isShown_; }
    /// A row that enters a table invisible stays out of the grid; one that turns so later keeps its place.
    void readWhetherShown() { isShown_ = isDisplayed() && !isHidden(); }
    int getMaxCols() const { return static_cast<int>(children.size()); }
    TdView& cellAt(int index) const;
    /// In the coordinates of the table's content.
    void paintBackground(Graphics& graphics) const;

    // For scripts.
    int getRowIndex();
    /// Takes a "td" cell from where it was before. False when it can't stand here.
    bool insertChildView(const JRef<TdView*>& cell, int index);
    /// Replaces the cells.
    void setInnerHtml(const JRef<String*>& markup);

  protected:
    bool alwaysNeedsSysView() const override { return false; }

  private:
    void cellsHaveChanged();

    JRef<ImageExt*> image_;
    bool isShown_ = true;
};
