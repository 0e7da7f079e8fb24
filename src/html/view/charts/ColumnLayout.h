// Where everything of a column chart stands: a group of columns for each data row, one for each series.
#pragma once

#include "html/view/charts/AxisLayout.h"

struct ColumnLayout : AxisLayout {
    int gap = 0;    // between two slots
    int right = 0;  // where the lines end
};

/// The chart needs a data row.
ColumnLayout measureArea(const Chart& chart, Extent size);
/// For a preview: at least that large, and large enough for all rows.
ColumnLayout reMeasureArea(const Chart& chart, Extent least);
