#include "html/view/charts/ColumnchartView.h"

#include "os/graphics/Graphics.h"
#include "os/utils/Sizes.h"

namespace {
constexpr unsigned FocusColor = 0xffffcb2e;

/// The column of a negative value hangs below the base line.
RectExt upright(const RectExt& column) {
    return {column.x, std::min(column.y, bottomOf(column)), column.width, std::abs(column.height)};
}
}  // namespace

const ColumnLayout& ColumnchartView::layout() {
    const Extent size{rect.width, rect.height};
    if (!layout_) layout_ = isPreview() ? reMeasureArea(chart_, size) : measureArea(chart_, size);
    return *layout_;
}

void ColumnchartView::paintChart(Graphics& graphics) {
    const RectExt shown = graphics.getClipBounds();
    layout().paintTitles(graphics, chart_);
    paintScale(graphics);
    if (chart_.style.showTable) paintTableFrame(graphics);
    for (auto [row, end] = layout().rowsNear(shown, AxisLayout::labelReach(chart_)); row < end; ++row)
        paintRow(graphics, row, shown);
    paintLegend(graphics);
    drawFoucs(graphics, FocusColor, 1);
}

void ColumnchartView::paintLine(Graphics& graphics, int x1, int y1, int x2, int y2) const {
    graphics.drawLine(chart_.style.lineColor, x1, y1, x2, y2, 1, true);
}

void ColumnchartView::paintScale(Graphics& graphics) {
    const ColumnLayout& places = layout();
    const RectExt& plot = places.plot;
    const int height = chart_.font.lineHeight();
    int y = bottomOf(plot);
    for (int mark = 0; mark <= places.scale.count; ++mark) {
        y = bottomOf(plot) - mark * places.scale.stepHeight;
        if (mark == 0 || chart_.style.showLine) paintLine(graphics, plot.x, y, places.right, y);
        // The first number stands on its line, the others beside theirs.
        const RectExt label = places.scaleLabelAt(mark == 0 ? y - height / 2 : y, height);
        chart_.font.draw(graphics, places.scale.textOf(mark), label, ChartStyle::Black);
    }
    if (chart_.style.showAxisY) paintLine(graphics, plot.x, y, plot.x, bottomOf(plot));
}

void ColumnchartView::paintTableFrame(Graphics& graphics) {
    const ColumnLayout& places = layout();
    const int left = places.tableLeft, top = bottomOf(places.firstName);
    paintLine(graphics, places.plot.x, bottomOf(places.plot), places.plot.x, places.tableBottom());
    paintLine(graphics, left, top, places.right, top);
    paintLine(graphics, left, top, left, places.tableBottom());
    for (const RectExt& line : places.tableLines)
        paintLine(graphics, left, bottomOf(line), places.right, bottomOf(line));
}

void ColumnchartView::paintRow(Graphics& graphics, size_t row, const RectExt& shown) {
    const ColumnLayout& places = layout();
    const ChartRow& data = chart_.rows()[row];
    const std::vector<RectExt>& columns = places.values[row];
    const RectExt nameRect = places.nameOf(row);
    const auto fits = [&](const RectExt& column) { return rightOf(column) <= places.right; };
    for (size_t i = 0; i < columns.size(); ++i) {
        if (fits(columns[i]) && rightOf(columns[i]) >= shown.x && columns[i].x <= rightOf(shown))
            graphics.fillRectangle(chart_.style.colorOf(i), upright(columns[i]));
    }
    if (nameRect.x + nameRect.width / 2 > places.right) return;

    for (size_t i = 0; i < columns.size() && chart_.style.labelShowsValue; ++i)
        if (fits(columns[i])) paintLabel(graphics, data.cells[i].value, columns[i]);
    // Chinese letters fill their line and would touch the axis.
    const int drop = chart_.style.showTable ? 0 : Utils::getPixelByDp(1);
    chart_.font.draw(graphics, data.name.value_or(""),
                     {nameRect.x, nameRect.y + drop, nameRect.width, nameRect.height},
                     chart_.style.nameColor);
    if (!chart_.style.showTable) return;
    places.paintTableCells(graphics, chart_, row, places.right);
    const int x = rightOf(nameRect) + places.gap / 2;
    if (x <= places.right) paintLine(graphics, x, nameRect.y, x, places.tableBottom());
}

void ColumnchartView::paintLabel(Graphics& graphics, double number, const RectExt& column) {
    const std::string text = chart_.style.labelOf(number);
    const int width = chart_.font.widthOf(text), height = chart_.font.lineHeight();
    const unsigned color = chart_.style.labelColor;
    if (chart_.style.verticalLabels) {
        graphics.drawVerticalString(chart_.font.font(), newString(text),
                                    {column.x, column.y - width, column.width, width}, color);
    } else {
        chart_.font.draw(graphics, text,
                         {column.x + column.width / 2 - width / 2, column.y - height, width, height}, color);
    }
}

void ColumnchartView::paintLegend(Graphics& graphics) {
    const std::vector<ChartLegend::Entry>& entries = layout().legend.entries();
    const std::vector<ChartCell>& headings = chart_.rows().front().cells;
    for (size_t i = 0; i < std::min(entries.size(), headings.size()); ++i) {
        graphics.fillRectangle(chart_.style.colorOf(i), entries[i].symbol);
        chart_.font.draw(graphics, headings[i].text, entries[i].text, chart_.style.labelColor);
    }
}
