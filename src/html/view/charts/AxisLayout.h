// What the layouts of column and curve charts have in common: titles, plot, scale, a slot for each data row,
// and a legend or a table of the values.
#pragma once

#include "html/view/charts/Chart.h"
#include "html/view/charts/ChartGeometry.h"
#include "html/view/charts/ChartLegend.h"

struct AxisLayout {
    Extent size;
    RectExt title;
    RectExt titleX;
    RectExt titleY;
    RectExt plot;
    ChartScale scale;
    RectExt scaleLabels;  // the column that the numbers of the marks stand in
    RectExt firstName;    // of data row 1; the others follow
    int slotStep = 0;
    ChartLegend legend;               // in a table: the headings of its lines
    std::vector<RectExt> tableLines;  // for each series the cell of data row 1
    int tableLeft = 0;
    /// For each row what is touched of its values: columns or marks. The header has none.
    std::vector<std::vector<RectExt>> values;

    /// A rectangle of data row 1 moved into the slot of another row.
    RectExt inSlot(RectExt first, size_t row) const {
        first.x = advanced(first.x, slotStep, row - 1);
        return first;
    }
    RectExt nameOf(size_t row) const { return inSlot(firstName, row); }
    int tableBottom() const { return bottomOf(tableLines.empty() ? firstName : tableLines.back()); }
    /// The data rows whose slots, or what sticks out of them that far, may meet an area; the end is not one.
    std::pair<size_t, size_t> rowsNear(const RectExt& area, int reach) const;
    /// How far the label of a value may stick out of its slot.
    static int labelReach(const Chart& chart);

    /// Where the number of a mark stands: beside its line, or below it rather than in the title or legend.
    RectExt scaleLabelAt(int markY, int height) const;
    /// Stacks the lines of the table below the names.
    void placeTable(const std::vector<int>& heights, int left, int headingWidth, int cellX);
    void paintTitles(Graphics& graphics, const Chart& chart) const;
    /// The values of one data row.
    void paintTableCells(Graphics& graphics, const Chart& chart, size_t row, int right) const;
};

/// The tallest name of all rows, the header's included.
int nameHeightOf(const Chart& chart, int width);
/// Long names leave at least half of the room to the values; the preview shows them whole.
int nameHeightWithin(int room, const Chart& chart, int nameHeight);
/// For each series the tallest of its heading and its values; empty for a chart without a table.
std::vector<int> tableHeightsOf(const Chart& chart, int cellWidth);
/// The names of the series, wrapped narrow on the right and else to the width given.
ChartLegend legendOf(const Chart& chart, Extent symbol, int width);
