#include "html/view/charts/CurveChartView.h"

#include "os/graphics/Graphics.h"

namespace {
constexpr unsigned FocusColor = 0xffff6e02;

void drawTag(Graphics& graphics, CurveShape shape, const RectExt& mark, unsigned color) {
    if (shape == CurveShape::Round)
        graphics.fillEllipes(color, mark.x, mark.y, rightOf(mark), bottomOf(mark));
    if (shape == CurveShape::Rectangle) graphics.fillRectangle(color, mark);
    if (shape == CurveShape::Triangle) {
        graphics.drawTriangle(color, {mark.x + mark.width / 2, mark.y}, {mark.x, bottomOf(mark)},
                              {rightOf(mark), bottomOf(mark)}, true, color, 1);
    }
}
}  // namespace

const CurveLayout& CurveChartView::layout() {
    const Extent size{rect.width, rect.height};
    if (!layout_) layout_ = isPreview() ? layOutAllCurves(chart_, size) : layOutCurves(chart_, size);
    return *layout_;
}

void CurveChartView::paintChart(Graphics& graphics) {
    const CurveLayout& places = layout();
    // A line reaches into the next slot.
    const int reach = std::max(places.slotStep / 2 + places.markSize / 2, AxisLayout::labelReach(chart_));
    const auto [first, end] = places.rowsNear(graphics.getClipBounds(), reach);
    places.paintTitles(graphics, chart_);
    for (size_t row = first; row < end && places.showsName(row); ++row) {
        chart_.font.draw(graphics, chart_.rows()[row].name.value_or(""), places.nameTextOf(row),
                         chart_.style.nameColor, AlignCenter);
    }
    paintLegend(graphics);
    if (chart_.style.showTable) paintTable(graphics, first, end);
    paintScale(graphics);
    for (size_t series = 0; series < chart_.seriesCount; ++series) paintCurve(graphics, series, first, end);
    for (size_t row = first; row < end && chart_.style.labelShowsValue; ++row) paintLabels(graphics, row);
    drawFoucs(graphics, FocusColor, 0);
}

void CurveChartView::paintLegend(Graphics& graphics) {
    const std::vector<ChartLegend::Entry>& entries = layout().legend.entries();
    const std::vector<ChartCell>& headings = chart_.rows().front().cells;
    for (size_t i = 0; i < std::min(entries.size(), headings.size()); ++i) {
        const RectExt& symbol = entries[i].symbol;
        const unsigned color = chart_.style.colorOf(i);
        const int y = symbol.y + symbol.height / 2;
        graphics.drawLine(color, symbol.x, y, rightOf(symbol), y, 1, true);
        drawTag(graphics, chart_.style.shapeOf(i), symbol.getCenterRect(symbol.height, symbol.height), color);
        chart_.font.draw(graphics, headings[i].text, entries[i].text, chart_.style.labelColor);
    }
}

void CurveChartView::paintTable(Graphics& graphics, size_t firstRow, size_t endRow) {
    const CurveLayout& places = layout();
    const auto line = [&](int x1, int y1, int x2, int y2) {
        graphics.drawLine(ChartStyle::Black, x1, y1, x2, y2, 1, true);
    };
    const int left = places.tableLeft, top = bottomOf(places.firstName), bottom = places.tableBottom();
    const int right = std::min(places.nameOf(chart_.rows().size()).x, rightOf(places.plot));
    for (size_t row = firstRow; row < endRow; ++row) {
        if (places.showsName(row)) places.paintTableCells(graphics, chart_, row, right);
        const RectExt slot = places.nameOf(row);
        if (rightOf(slot) <= right) line(rightOf(slot), slot.y, rightOf(slot), bottom);
    }
    for (const RectExt& cell : places.tableLines) line(left, bottomOf(cell), right, bottomOf(cell));
    line(left, top, left, bottom);
    line(left, top, right, top);
    line(places.plot.x, places.firstName.y, places.plot.x, bottom);
}

void CurveChartView::paintScale(Graphics& graphics) {
    const CurveLayout& places = layout();
    const RectExt& plot = places.plot;
    const unsigned color = chart_.style.lineColor;
    const int spacing = places.scale.stepHeight;
    for (int mark = 0; mark <= places.scale.count; ++mark) {
        const int y = bottomOf(plot) - mark * spacing;
        if (mark == 0 || chart_.style.showLine)
            graphics.drawLine(color, plot.x, y, rightOf(plot), y, 1, true);
        chart_.font.draw(graphics, places.scale.textOf(mark),
                         places.scaleLabelAt(y, chart_.font.lineHeight()), ChartStyle::Black);
    }
    if (chart_.style.showAxisY) graphics.drawLine(color, plot.x, plot.y, plot.x, bottomOf(plot), 1, true);
}

void CurveChartView::paintCurve(Graphics& graphics, size_t series, size_t firstRow, size_t endRow) {
    const CurveLayout& places = layout();
    const unsigned color = chart_.style.colorOf(series);
    const auto hasPoint = [&](size_t row) { return places.hasMark(row, series); };
    if (firstRow >= endRow) return;
    // The line bridges rows without a value, so it may come from far away.
    while (firstRow > 1 && !hasPoint(firstRow)) --firstRow;
    while (endRow < places.values.size() && !hasPoint(endRow - 1)) ++endRow;

    std::optional<PointExt> before;
    for (size_t row = firstRow; row < endRow; ++row) {
        if (!hasPoint(row)) continue;
        const RectExt& mark = places.values[row][series];
        const PointExt point = places.pointOf(mark);
        if (before && point.x <= rightOf(places.plot))
            graphics.drawLine(color, before->x, before->y, point.x, point.y, chart_.style.curveLineWidth,
                              true);
        if (mark.x <= rightOf(places.plot)) drawTag(graphics, chart_.style.shapeOf(series), mark, color);
        before = point;
    }
}

void CurveChartView::paintLabels(Graphics& graphics, size_t row) {
    const CurveLayout& places = layout();
    const int height = chart_.font.lineHeight();
    for (size_t i = 0; i < places.values[row].size(); ++i) {
        if (!places.hasMark(row, i)) continue;
        const RectExt& mark = places.values[row][i];
        const int x = places.pointOf(mark).x;
        if (x >= rightOf(places.plot)) return;
        const std::string text = chart_.style.labelOf(chart_.rows()[row].cells[i].value);
        const int width = chart_.font.widthOf(text);
        chart_.font.draw(graphics, text, {x - width / 2, mark.y - height, width, height},
                         chart_.style.labelColor);
    }
}
