// Where everything of a pie chart stands: a sector for each data row, with its label and its legend entry.
#pragma once

#include <optional>

#include "html/view/charts/Chart.h"
#include "html/view/charts/ChartLegend.h"

struct PieSector {
    static constexpr int LabelLineHeight = 14;

    double share = 0;       // of the sum of all values; only one above 0 is drawn
    double startAngle = 0;  // degrees, clockwise from the top
    double endAngle = 0;
    unsigned color = ChartStyle::Black;
    std::vector<std::string> labelLines;
    RectExt label;  // empty when there is no room for it
    int labelAlignment = AlignLeft;
};

struct PieLayout {
    RectExt title;
    PointExt center;
    int radius = 0;
    std::vector<PieSector> sectors;  // of the data rows, as the legend's entries are
    ChartLegend legend;

    /// On a border the earlier one.
    std::optional<size_t> sectorAt(PointExt point) const;
};

PieLayout layOutPie(const Chart& chart, Extent size);
/// A round pie as wide as it can be, with its title and its legend.
int getPreferHeight(const Chart& chart, int width);
