#include "html/view/charts/ColumnLayout.h"

using enum LegendPlace;

namespace {

constexpr double WidestColumn = 4;  // em

int pixelsOf(double em) {
    return limitedLength(em * Utils::getPixelByDp(14));
}

/// What doesn't depend on the chart's size.
struct ColumnMeasures {
    /// As the style wants it.
    explicit ColumnMeasures(const Chart& chart)
        : ColumnMeasures(chart, pixelsOf(std::clamp(chart.style.columnWidth, 0.8, WidestColumn)),
                         pixelsOf(chart.style.columnGap)) {}
    ColumnMeasures(const Chart& chart, int columnWidth, int gapWidth);

    int margin = Utils::getPixelByDp(5);
    int legendGap = Utils::getPixelByDp(4);
    int sample, box, column, space, gap, group, slot, heading, nameHeight;
    std::vector<int> tableHeights;
    int tableHeight = 0;
    ValueRange range;
};

/// A number that goes on in the next line is read as two.
int widestCellOf(const Chart& chart) {
    int widest = 0;
    for (size_t row = 1; chart.style.showTable && row < chart.rows().size(); ++row)
        for (const ChartCell& cell : chart.rows()[row].cells)
            widest = std::max(widest, chart.font.widthOf(cell.text));
    return std::min(widest, chart.font.sampleWidth());
}

ColumnMeasures::ColumnMeasures(const Chart& chart, int columnWidth, int gapWidth)
    : sample(chart.font.sampleWidth()),
      box(std::min(Utils::getPixelByDp(16), chart.font.lineHeight())),
      column(columnWidth),
      space(pixelsOf(chart.style.columnSpace)),
      gap(gapWidth),
      group(advanced(-space, column + space, std::max<size_t>(chart.seriesCount, 1))),
      slot(std::max(group + gap, widestCellOf(chart))),
      heading(box + 2 * Utils::getPixelByDp(2) + (chart.style.showTable ? sample : 3 * margin)),
      nameHeight(nameHeightOf(chart, slot)),
      tableHeights(tableHeightsOf(chart, slot)),
      range(rangeOf(chart.rows())) {
    for (const int height : tableHeights) tableHeight = advanced(tableHeight, height);
}

/// Titles and legend; leaves in the plot what remains for columns, names and table.
void placeFrame(ColumnLayout& layout, const Chart& chart, const ColumnMeasures& m) {
    const ChartStyle& style = chart.style;
    const auto [width, height] = layout.size;
    const Extent title = style.showTitle ? chart.title.font.measure(chart.title.text, width) : Extent();
    layout.title = {(width - title.width) / 2, m.margin, title.width, title.height};
    int top = bottomOf(layout.title), bottom = height - m.margin;
    if (style.showTitleX) {
        const int titleWidth = chart.titleX.font.widthOf(chart.titleX.text);
        const int titleHeight = chart.titleX.font.lineHeight();
        bottom -= titleHeight;
        layout.titleX = {std::max(0, width - titleWidth) / 2, bottom, titleWidth, titleHeight};
    }

    ChartLegend& legend = layout.legend = legendOf(chart, {m.box, m.box}, width);
    const int legendWidth = style.legend == Right ? legend.symbolWidth() + m.sample : 0;
    layout.right = width - m.margin - legendWidth;
    if (style.legend == Right) {
        const int spare = bottom + 2 * m.margin - top - legend.stackSize(2 * m.legendGap).height;
        legend.stack(layout.right, top + std::max(0, spare / 2), m.legendGap);
    } else if (style.legend == Top) {
        const int lines = legend.flow(width, m.margin);
        legend.moveDown(top);
        top += lines;
    } else if (style.legend == Bottom) {
        bottom = std::max(top, bottom - legend.flow(width, m.margin));
        legend.moveDown(bottom);
    }

    if (style.showTitleY) layout.titleY = {m.margin, top, m.sample, bottom - top};
    if (style.legend == Right && !style.showTitleX) bottom += m.margin;
    layout.plot = {rightOf(layout.titleY), top, width - legendWidth - layout.titleY.width, bottom - top};
}

void placeColumns(ColumnLayout& layout, const Chart& chart, const ColumnMeasures& m) {
    const ChartRows& rows = chart.rows();
    layout.values.resize(rows.size());
    for (size_t row = 1; row < rows.size(); ++row) {
        std::vector<RectExt>& columns = layout.values[row];
        columns.reserve(rows[row].cells.size());
        const int left = layout.nameOf(row).x + (m.slot - m.group) / 2;
        for (const ChartCell& cell : rows[row].cells) {
            const int height = layout.scale.heightOf(cell.value);
            columns.push_back({advanced(left, m.column + m.space, columns.size()),
                               bottomOf(layout.plot) - height, m.column, height});
        }
    }
}

ColumnLayout layOut(const Chart& chart, const ColumnMeasures& m, Extent size) {
    ColumnLayout layout;
    layout.size = size;
    layout.gap = m.gap;
    placeFrame(layout, chart, m);

    RectExt& plot = layout.plot;
    const int nameHeight = nameHeightWithin(plot.height - m.tableHeight, chart, m.nameHeight);
    plot.height = std::max(0, plot.height - nameHeight - m.tableHeight);
    layout.scale = ChartScale::getMarkInfo(chart.style.scaleRule, m.range.least, m.range.greatest,
                                           plot.height, Utils::getPixelByDp(28));
    const int left = plot.x, labelWidth = chart.font.widthOf(layout.scale.textOf(layout.scale.count));
    plot.x += chart.style.showTable ? m.heading : labelWidth + m.margin;
    plot.width -= chart.style.showTable ? m.heading : labelWidth;
    // The numbers keep clear of the axis.
    layout.scaleLabels = {plot.x - labelWidth - Utils::getPixelByDp(2), plot.y, labelWidth, plot.height};

    layout.firstName = {plot.x + m.gap + m.margin, bottomOf(plot), m.slot, nameHeight};
    layout.slotStep = m.slot + m.gap;
    layout.placeTable(m.tableHeights, left, m.heading, plot.x + m.gap);
    placeColumns(layout, chart, m);
    return layout;
}

/// Wider columns and gaps, with which so many rows fill the room.
ColumnMeasures spread(const Chart& chart, const ColumnMeasures& m, int rows, int taken, int room) {
    const int column = std::min(int(long(m.column) * room / taken), pixelsOf(WidestColumn));
    const int series = int(std::max<size_t>(chart.seriesCount, 1));
    const int group = std::max(m.slot - m.gap, m.group + (column - m.column) * series);
    return {chart, column, std::max(m.gap, (room - m.margin - rows * group) / (2 * rows + 1))};
}

}  // namespace

ColumnLayout measureArea(const Chart& chart, Extent size) {
    const ColumnMeasures m(chart);
    const ColumnLayout layout = layOut(chart, m, size);
    // A few rows don't huddle at one side of a wide chart, nor are names cut beside free room.
    const size_t rows = chart.rows().size() - 1;
    const int room = layout.right - layout.plot.x, taken = rightOf(layout.nameOf(rows)) - layout.plot.x;
    const bool areNamesCut = layout.firstName.height < m.nameHeight;
    // By the style and without the scale's numbers: the columns keep their places when the values grow.
    const int asked = advanced(m.margin, m.group + 2 * m.gap, rows);
    const bool isHuddled = asked < (layout.right - rightOf(layout.titleY)) / 3;
    return taken > 0 && taken < room && (areNamesCut || isHuddled)
               ? layOut(chart, spread(chart, m, int(rows), taken, room), size)
               : layout;
}

ColumnLayout reMeasureArea(const Chart& chart, Extent least) {
    const ColumnMeasures m(chart);
    const ChartStyle& style = chart.style;
    const size_t dataRows = chart.rows().size() - 1;
    Extent size{advanced((style.showTitleY ? m.sample : 0) + m.heading + m.gap, m.slot + m.gap, dataRows),
                Utils::getPixelByDp(200) + m.nameHeight + m.tableHeight};
    if (style.showTitle) size.height += chart.title.font.lineHeight();
    if (style.legend == Right) size.width += ChartLegend({m.box, m.box}).symbolWidth() + m.sample;
    size.width = std::max(size.width, least.width);
    ChartLegend legend = legendOf(chart, {m.box, m.box}, size.width);
    if (style.legend == Right)
        size.height = std::max(size.height, legend.stackSize(2 * m.legendGap).height);
    else
        size.height += legend.flow(size.width, m.margin);
    size.height = std::max(size.height, least.height);

    // How wide the numbers of the scale are is known only now.
    const ColumnLayout layout = measureArea(chart, size);
    const int lacking = rightOf(layout.nameOf(dataRows)) - layout.right;
    return lacking > 0 ? layOut(chart, m, {size.width + lacking, size.height}) : layout;
}
