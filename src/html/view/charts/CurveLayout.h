// Where everything of a curve chart stands: a point for each value, in the middle of its row's slot.
#pragma once

#include "html/view/charts/AxisLayout.h"

struct CurveLayout : AxisLayout {
    static constexpr int NoMark = -1;  // the size where a value is missing: it holds no point

    int markSize = 0;
    int nameGap = 0;  // between the names of two rows

    /// A row that reaches beyond the plot has no name, and no values in the table.
    bool showsName(size_t row) const { return rightOf(nameOf(row)) <= rightOf(plot); }
    RectExt nameTextOf(size_t row) const {
        const RectExt slot = nameOf(row);
        return {slot.x + nameGap / 2, slot.y, slot.width - nameGap, slot.height};
    }
    bool hasMark(size_t row, size_t series) const {
        return series < values[row].size() && values[row][series].width != NoMark;
    }
    PointExt pointOf(const RectExt& mark) const { return {mark.x + markSize / 2, mark.y + markSize / 2}; }
};

CurveLayout layOutCurves(const Chart& chart, Extent size);
/// At least that large, and large enough for all rows.
CurveLayout layOutAllCurves(const Chart& chart, Extent least);
