// What a chart shows: its look, its titles and its rows. It holds no geometry, so a preview can share it.
#pragma once

#include <memory>
#include <string>

#include "html/view/charts/ChartData.h"
#include "html/view/charts/ChartFont.h"
#include "html/view/charts/ChartStyle.h"

struct ChartTitle {
    std::string text;
    ChartFont font;
    unsigned color = ChartStyle::Black;
};

struct Chart {
    ChartStyle style;
    ChartTitle title;
    ChartTitle titleX;
    ChartTitle titleY;
    ChartFont font;  // of all other texts
    size_t seriesCount = 0;
    std::shared_ptr<const ChartRows> sharedRows = std::make_shared<ChartRows>();

    /// The first one is the header, which names the series.
    const ChartRows& rows() const { return *sharedRows; }
    bool hasDataRows() const { return rows().size() > 1; }
};

/// A value by its row and its place in that row.
struct ChartValue {
    size_t row = 0;
    size_t cell = 0;
};
