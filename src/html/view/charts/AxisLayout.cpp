#include "html/view/charts/AxisLayout.h"

#include <algorithm>

std::pair<size_t, size_t> AxisLayout::rowsNear(const RectExt& area, int reach) const {
    const int step = std::max(slotStep, 1);
    const auto rowAt = [&](int x) { return size_t(std::max(0, x - firstName.x) / step) + 1; };
    return {rowAt(area.x - reach), std::min(rowAt(rightOf(area) + reach) + 1, values.size())};
}

int AxisLayout::labelReach(const Chart& chart) {
    return chart.font.widthOf(chart.style.labelOf(-1e9)) / 2;
}

RectExt AxisLayout::scaleLabelAt(int markY, int height) const {
    RectExt label(scaleLabels.x, markY - height / 2, scaleLabels.width, height);
    const auto meets = [&label](const RectExt& other) {
        RectExt common;
        common.intersect(label, other);
        return common.width > 0 && common.height > 0;
    };
    const auto isMet = [&](const ChartLegend::Entry& entry) {
        return meets(entry.symbol) || meets(entry.text);
    };
    if (meets(title) || std::ranges::any_of(legend.entries(), isMet)) label.y = std::max(label.y, plot.y);
    return label;
}

void AxisLayout::placeTable(const std::vector<int>& heights, int left, int headingWidth, int cellX) {
    tableLeft = left;
    for (const int height : heights) {
        const int y = std::min(tableBottom(), LongestLength);
        tableLines.push_back({cellX, y, firstName.width, height});
        legend.addInCell({left, y, headingWidth, height});
    }
}

void AxisLayout::paintTitles(Graphics& graphics, const Chart& chart) const {
    const auto draw = [&](bool isShown, const ChartTitle& one, const RectExt& rect) {
        if (isShown) one.font.draw(graphics, one.text, rect, one.color);
    };
    draw(chart.style.showTitle, chart.title, title);
    draw(chart.style.showTitleY, chart.titleY, titleY);
    draw(chart.style.showTitleX, chart.titleX, titleX);
}

void AxisLayout::paintTableCells(Graphics& graphics, const Chart& chart, size_t row, int right) const {
    const std::vector<ChartCell>& cells = chart.rows()[row].cells;
    for (size_t series = 0; series < std::min(cells.size(), tableLines.size()); ++series) {
        const RectExt cell = inSlot(tableLines[series], row);
        if (cell.x + cell.width / 2 <= right)
            chart.font.draw(graphics, cells[series].text, cell, chart.style.labelColor);
    }
}

int nameHeightOf(const Chart& chart, int width) {
    int tallest = 0;
    for (const ChartRow& row : chart.rows())
        if (row.name) tallest = std::max(tallest, chart.font.measure(*row.name, width).height);
    return tallest;
}

int nameHeightWithin(int room, const Chart& chart, int nameHeight) {
    const int line = std::max(1, chart.font.lineHeight());
    return std::min(nameHeight, std::max(line, room / 2 / line * line));
}

std::vector<int> tableHeightsOf(const Chart& chart, int cellWidth) {
    if (!chart.style.showTable) return {};
    std::vector<int> heights(chart.seriesCount);
    int width = chart.font.sampleWidth();  // of the header, which comes first
    for (const ChartRow& row : chart.rows()) {
        for (size_t series = 0; series < row.cells.size(); ++series)
            heights[series] =
                std::max(heights[series], chart.font.measure(row.cells[series].text, width).height);
        width = cellWidth;
    }
    return heights;
}

ChartLegend legendOf(const Chart& chart, Extent symbol, int width) {
    ChartLegend legend(symbol);
    if (chart.style.legend == LegendPlace::Hidden || chart.rows().empty()) return legend;
    const int textWidth =
        chart.style.legend == LegendPlace::Right ? chart.font.sampleWidth() : width - legend.symbolWidth();
    for (const ChartCell& cell : chart.rows().front().cells)
        legend.add(chart.font.measure(cell.text, textWidth));
    return legend;
}
