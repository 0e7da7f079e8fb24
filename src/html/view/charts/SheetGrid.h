// The cells of a sheet and their places. Rows and columns are as large as their longest texts.
#pragma once

#include <optional>
#include <vector>

#include "html/view/charts/ChartFont.h"

struct SheetCell {
    size_t row = 0;
    size_t column = 0;
    bool operator==(const SheetCell&) const = default;
};

class SheetGrid {
  public:
    /// A line for each row, "|" between its cells; "$p" stands for "|" and "$x" for "$".
    explicit SheetGrid(const JRef<String*>& text);

    const JRef<Font*>& font() const { return font_; }
    size_t rowCount() const { return rows_.size(); }
    size_t columnCount() const { return lefts_.size() - 1; }
    Extent size() const { return {lefts_.back(), tops_.back()}; }

    /// Null for a place that its row doesn't reach.
    JRef<String*> textOf(SheetCell cell) const;
    /// Only of a cell that is there.
    void setText(SheetCell cell, const JRef<String*>& text);
    /// Empty outside the grid.
    RectExt rectOf(SheetCell cell) const;
    /// Past the end it answers the count of rows or columns.
    SheetCell cellAt(PointExt point) const;
    bool holds(SheetCell cell) const { return cell.row < rowCount() && cell.column < columnCount(); }

  private:
    void initSize();

    JRef<Font*> font_;
    std::vector<std::vector<JRef<String*>>> rows_;
    std::vector<int> tops_;   // and the bottom of the last row
    std::vector<int> lefts_;  // and the right edge of the last column
};
