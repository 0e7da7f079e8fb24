// Tiles with an icon and a line of text, in rows of a fixed number of columns. A tap makes a tile the current
// one and opens its link. All tiles take their look from the grid's style.
#pragma once

#include "html/view/bars/cells/StateCell.h"
#include "html/view/core/BlockView.h"
#include "html/view/grid/GridLayout.h"

class GridCell;

class GridView : public BlockView {
  public:
    struct Look {
        CellLooks states;  // their icons are the overlays above a tile's own icon
        JRef<ImageExt*> belowIcon;
        JRef<Font*> font;
        float opacity = 0;  // of the background colours
        int radius = 0;
    };

    explicit GridView(Element* element);
    ~GridView() override;

    void loadSkinStyle() override;
    void setParent(View* newParent) override;
    void initCssProperties() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    bool canScroll() const override { return contentHeight > rect.height; }
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

    int getCellCount() const { return static_cast<int>(children.size()); }
    /// Null outside the cells.
    GridCell* getGridCellViewByIndex(int index) const;
    /// -1 for none.
    int getSelectedIndex() const { return selectedIndex_; }
    /// The other cells lose the current look; only a tap gives it.
    void setSelectedIndex(int index);

    JRef<String*> getInnerHtml() const;
    /// Markup without an element changes nothing.
    void setInnerHtml(const JRef<String*>& markup);
    /// False for markup without an element.
    bool appendHtml(const JRef<String*>& markup, bool atHead);

    // For the cells.
    const Look& look() const { return look_; }
    const GridLayout& layout() const { return layout_; }
    /// The cell is pressed, and meanwhile no other looks current. Null: none is any more.
    void onCellClicked(GridCell* cell);
    const GridCell* pressedCell() const { return pressedCell_.get(); }

  private:
    /// Places the cells within a width of the grid.
    void setGridCellSize(int width);
    void insertCells(const std::vector<JRef<Element*>>& elements, int index);
    void cellsHaveChanged();

    Look look_;
    GridLayout layout_;
    GridShowType showType_ = GridShowType::Mixed;
    int columns_ = 0;
    int selectedIndex_ = -1;
    WeakRef<GridCell> pressedCell_;
};
