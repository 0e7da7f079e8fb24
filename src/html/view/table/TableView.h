// A table of rows and cells. It scrolls both ways when it is larger than its place, and its first rows and
// columns can stay in sight meanwhile. Its children are all its rows; the hidden ones take no part in the
// grid.
#pragma once

#include <memory>
#include <vector>

#include "html/view/core/BlockView.h"
#include "html/view/table/TableLayout.h"
#include "os/image/ImageExt.h"

class FixedAreas;
class TdView;
class TrView;

class TableView : public BlockView {
  public:
    /// What the table says about its lines and its cells; lengths in pixels.
    struct Look {
        int border = 0;
        unsigned borderColor = 0xFF33B5E5;
        int cellPadding = 0;
        int cellSpacing = 0;
        int fixedRows = 0;
        int fixedColumns = 0;
    };

    explicit TableView(Element* element);
    ~TableView() override;

    void loadSkinStyle() override;
    void setParent(View* newParent) override;
    void initCssProperties() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override { return axis == 0 ? rect.width : axis == 1 ? rect.height : 0; }
    void createSysView() override;
    void moveToNewPosition(RectExt to) override;
    bool canScroll() const override { return contentWidth > rect.width || contentHeight > rect.height; }
    int handleDrawEvent(DrawEvent& event) override;
    int handleOtherEvent(EventObj& event) override;
    UIEdgeInsets coveredEdges() const override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;

    // For scripts. Indexes count all child elements of the table, whatever they are.
    int getRowCountIncludeHiddenTR() const { return static_cast<int>(children.size()); }
    /// It never falls.
    int getClosCount();
    /// Hidden rows are looked at first. Null for none.
    TrView* getRowById(const JRef<String*>& rowId) const;
    TdView* getCellById(const JRef<String*>& cellId) const;
    /// Takes the row from where it was before. False when it can't stand here.
    bool insertChildView(const JRef<TrView*>& row, int index);
    void deleteChildView(int index);

    // For its rows and cells.
    const Look& look() const { return look_; }
    /// Rows or cells have come or gone.
    void gridHasChanged();
    /// Builds the grid, if it has changed: rows and cells know their places then.
    void initChilds();
    bool isFixed(const TdView& cell) const;
    bool hasFixedAreas() const { return look_.fixedRows > 0 || look_.fixedColumns > 0; }
    /// The native view that a cell's own one belongs into.
    std::shared_ptr<UIView> nativeViewFor(const TdView& cell);
    /// The backgrounds of the rows that meet a part of the content.
    void paintRows(Graphics& graphics, const RectExt& part) const;

  private:
    std::vector<TrView*> hiddenRowsFirst() const;
    void fitNativeViews();
    unsigned colorOfFixedAreas();

    Look look_;
    JRef<ImageExt*> image_;           // not the base's, which is forgotten at every change
    std::vector<TrView*> shownRows_;  // empty while the grid is stale
    TableLayout layout_;
    SizeExt laidOutIn_;
    SizeExt laidOutAs_;
    std::unique_ptr<FixedAreas> fixedAreas_;
    int columnCount_ = 0;
    bool isGridStale_ = true;
};
