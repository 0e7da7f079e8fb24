#include "html/view/charts/CurveLayout.h"

using enum LegendPlace;

namespace {

constexpr int Border = 5;
constexpr int MarkSpacing = 28;
constexpr int WidePlotDp = 480;

/// What doesn't depend on the chart's size.
struct CurveMeasures {
    explicit CurveMeasures(const Chart& chart);

    int lineGap = Utils::getPixelByDp(2);
    int stackGap = Utils::getPixelByDp(4);
    int xStep, nameHeight, heading;
    int slot = xStep + stackGap;  // names keep clear of each other
    Extent symbol;                // of the legend: a line with a mark on it
    std::vector<int> tableHeights;
    int tableHeight = 0;
    ValueRange range;
};

CurveMeasures::CurveMeasures(const Chart& chart)
    : xStep(chart.font.sampleWidth()),
      nameHeight(nameHeightOf(chart, xStep)),
      tableHeights(tableHeightsOf(chart, xStep)),
      range(rangeOf(chart.rows())) {
    const int largestMark = Utils::getScreenWidthNum(28), line = chart.font.lineHeight();
    symbol = {largestMark + 2 * Utils::getScreenWidthNum(5), line < largestMark ? line - 4 : largestMark};
    heading = ChartLegend(symbol).symbolWidth() + xStep;
    for (const int height : tableHeights) tableHeight = advanced(tableHeight, height);
}

int titleYWidthOf(const Chart& chart, const CurveMeasures& m) {
    return chart.style.showTitleY ? chart.titleY.font.measure(chart.titleY.text, m.xStep).width : 0;
}

/// Places the legend beside the plot, between top and bottom, and takes its room from that.
void calculatePropArea(CurveLayout& layout, const Chart& chart, const CurveMeasures& m, int width, int& top,
                       int& bottom, int& right) {
    ChartLegend& legend = layout.legend = legendOf(chart, m.symbol, width);
    const LegendPlace place = chart.style.legend;
    if (place == Right) {
        const Extent stack = legend.stackSize(2 * m.stackGap);
        const int spare = layout.size.height - Border - top - stack.height;
        right -= stack.width;
        legend.stack(right, top + std::max(0, spare / 2), m.stackGap);
    } else if (place == Top) {
        const int lines = legend.flow(width, m.lineGap);
        legend.moveDown(top);
        top += lines;
    } else if (place == Bottom) {
        bottom = std::max(top, bottom - legend.flow(width, m.lineGap));
        legend.moveDown(bottom);
    }
}

/// Titles and legend; leaves in the plot what remains for curves, names and table.
void placeFrame(CurveLayout& layout, const Chart& chart, const CurveMeasures& m) {
    const ChartStyle& style = chart.style;
    const int width = layout.size.width - 2 * Border;
    int top = Border, bottom = layout.size.height - Border, right = Border + width;
    const auto heightOf = [&](const ChartTitle& title) {
        return title.font.measure(title.text, width).height;
    };
    if (style.showTitle) {
        const Extent title = chart.title.font.measure(chart.title.text, width);
        layout.title = {Border + (width - title.width) / 2, top, title.width, title.height};
        top += title.height;
    }
    if (style.showTitleX) {
        bottom -= heightOf(chart.titleX);
        layout.titleX = {Border, bottom, width, heightOf(chart.titleX)};
    }

    calculatePropArea(layout, chart, m, width, top, bottom, right);

    layout.titleY = {Border, top, titleYWidthOf(chart, m), bottom - top};
    layout.plot = {rightOf(layout.titleY), top, right - rightOf(layout.titleY), bottom - top};
}

void placeMarks(CurveLayout& layout, const Chart& chart) {
    const ChartRows& rows = chart.rows();
    const int side = layout.markSize;
    layout.values.resize(rows.size());
    for (size_t row = 1; row < rows.size(); ++row) {
        const int x = layout.nameOf(row).x + layout.slotStep / 2;
        layout.values[row].reserve(rows[row].cells.size());
        for (const ChartCell& cell : rows[row].cells) {
            const int y = bottomOf(layout.plot) - layout.scale.heightOf(cell.value);
            const int size = cell.isMissing() ? CurveLayout::NoMark : side;
            layout.values[row].push_back({x - side / 2, y - side / 2, size, size});
        }
    }
}

CurveLayout calculateArea(const Chart& chart, const CurveMeasures& m, Extent size) {
    CurveLayout layout;
    layout.size = size;
    layout.markSize = m.symbol.height;
    placeFrame(layout, chart, m);

    RectExt& plot = layout.plot;
    const int nameHeight = nameHeightWithin(plot.height - m.tableHeight, chart, m.nameHeight);
    plot.height = std::max(0, plot.height - nameHeight - m.tableHeight);
    layout.scale = ChartScale::getMarkInfo(chart.style.scaleRule, m.range.least, m.range.greatest,
                                           plot.height, MarkSpacing);
    const int left = plot.x, labelWidth = chart.font.widthOf(layout.scale.textOf(layout.scale.count));
    const int titleGap = chart.style.showTitleY ? Border + m.lineGap : 0;
    // On a wide chart the rows share the room instead of huddling at one side, however long the numbers are.
    const int rows = int(chart.rows().size()) - 1;
    const bool isWide = rows > 0 && plot.width >= Utils::getPixelByDp(WidePlotDp);
    const int indent = chart.style.showTable ? m.heading : titleGap + labelWidth;
    plot.x += indent;
    plot.width -= indent;
    // The numbers keep clear of the axis.
    layout.scaleLabels = {plot.x - labelWidth - m.lineGap, plot.y, labelWidth, plot.height};

    layout.slotStep = isWide ? std::max(m.slot, plot.width / rows) : m.slot;
    layout.nameGap = m.stackGap;
    layout.firstName = {plot.x, bottomOf(plot), layout.slotStep, nameHeight};
    layout.placeTable(m.tableHeights, left, m.heading, plot.x);
    placeMarks(layout, chart);
    return layout;
}

/// What the whole content of a preview takes.
Extent getMemDcSize(const Chart& chart, const CurveMeasures& m, Extent least) {
    const ChartStyle& style = chart.style;
    const int before = titleYWidthOf(chart, m) + (style.showTable ? m.heading : m.xStep);
    Extent size{advanced(before + Utils::getScreenWidthNum(10), m.slot, chart.rows().size() - 1),
                Utils::getScreenHeightNum(200) + m.tableHeight + m.nameHeight};
    if (style.showTitle) size.height += chart.title.font.lineHeight();
    const int leastWidth = least.width - 2 * Border;
    ChartLegend legend = legendOf(chart, m.symbol, std::max(size.width, leastWidth));
    if (style.legend == Right) {
        const Extent stack = legend.stackSize(2 * m.stackGap);
        size = {size.width + stack.width, size.height + stack.height};
    } else {
        size.height += legend.flow(std::max(size.width, leastWidth), m.lineGap);
    }
    return {std::max(size.width + 2 * Border, least.width), std::max(size.height + 2 * Border, least.height)};
}

}  // namespace

CurveLayout layOutCurves(const Chart& chart, Extent size) {
    return calculateArea(chart, CurveMeasures(chart), size);
}

CurveLayout layOutAllCurves(const Chart& chart, Extent least) {
    const CurveMeasures m(chart);
    const Extent size = getMemDcSize(chart, m, least);
    // How wide the numbers of the scale are is known only now.
    CurveLayout layout = calculateArea(chart, m, size);
    const int lacking = rightOf(layout.nameOf(chart.rows().size() - 1)) - rightOf(layout.plot);
    return lacking > 0 ? calculateArea(chart, m, {size.width + lacking, size.height}) : layout;
}
