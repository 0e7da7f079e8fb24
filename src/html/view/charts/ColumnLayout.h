// Where everything of a column chart stands: a group of columns for each data row, one for each series.
#pragma once

#include "html/view/charts/AxisLayout.h"

struct ColumnLayout : AxisLayout {
    int gap = 0;    // between two slots
    int right = 0;  // where the lines end
};

/// The chart needs a data row.
ColumnLayout layOutColumns(const Chart& chart, Extent size);
/// At least that large, and large enough for all rows.
ColumnLayout layOutAllColumns(const Chart& chart, Extent least);
