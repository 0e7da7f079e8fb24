#include "html/view/charts/PieChart.h"

#include <numbers>

#include "html/view/charts/ChartGeometry.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"

namespace {
constexpr unsigned FocusColor = 0xffffcb2e;

/// As drawing counts: from the right, not from the top.
double radiansOf(double degrees) {
    return (degrees - 90) * std::numbers::pi / 180;
}
bool isWhole(const PieSector& sector) {
    return sector.endAngle - sector.startAngle >= 360;
}
}  // namespace

SizeExt PieChart::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const int width = styleWidth >= 0 ? styleWidth : availableWidth;
    const SizeExt size(width, styleHeight >= 0 ? styleHeight : getPreferHeight(chart_, width));
    if (size.width != rect.width || size.height != rect.height) forgetLayout();
    rect.setSize(size);
    return size;
}

int PieChart::getPreferredSpan(int axis) {
    const int width = int(Global::getGlobal()->getCurrentScreenSize().width);
    return axis == 0 ? width : axis == 1 ? getPreferHeight(chart_, width) : 0;
}

const PieLayout& PieChart::layout() {
    if (!layout_) layout_ = layOutPie(chart_, {rect.width, rect.height});
    return *layout_;
}

void PieChart::clearStatus() {
    ChartStyle& look = chart_.style;
    look.showTitle = look.labelShowsName = look.labelShowsValue = look.labelShowsPercent = false;
    look.legend = LegendPlace::Hidden;
    forgetLayout();
    onStyleChanged(true);
}

std::vector<ChartValue> PieChart::valuesAt(PointExt point) {
    const std::optional<size_t> sector = layout().sectorAt(point);
    if (!sector) return {};
    // Of several series the last one with an attachment counts, and a link before a note.
    const std::vector<ChartCell>& cells = chart_.rows()[*sector + 1].cells;
    size_t chosen = 0;
    for (size_t i = 1; i < cells.size(); ++i)
        if (cells[i].isLink || (!cells[chosen].isLink && !cells[i].attachment.empty())) chosen = i;
    return {{*sector + 1, chosen}};
}

void PieChart::paintChart(Graphics& graphics) {
    paintSectors(graphics);
    drawFoucs(graphics);
    paintLabels(graphics);
    paintLegend(graphics);
    if (chart_.style.showTitle)
        chart_.title.font.draw(graphics, chart_.title.text, layout().title, chart_.title.color);
}

void PieChart::paintSectors(Graphics& graphics) {
    const PieLayout& pie = layout();
    if (pie.radius <= 0) return;
    // Sectors too thin to be seen alone go to the one that completes a pixel of the rim.
    const double pixel = 180 / (std::numbers::pi * pie.radius);
    double drawnTo = 0;
    for (const PieSector& sector : pie.sectors) {
        if (sector.endAngle - drawnTo < pixel) continue;
        const PointExt& at = pie.center;
        if (isWhole(sector))
            graphics.fillEllipes(sector.color, at.x - pie.radius, at.y - pie.radius, at.x + pie.radius,
                                 at.y + pie.radius);
        else
            graphics.drawArc(at, pie.radius, radiansOf(drawnTo), radiansOf(sector.endAngle), sector.color);
        drawnTo = sector.endAngle;
    }
}

void PieChart::drawFoucs(Graphics& graphics) {
    const std::optional<ChartValue> pressed = pressedValue();
    if (!pressed) return;
    const PieLayout& pie = layout();
    const PieSector& sector = pie.sectors[pressed->row - 1];
    if (isWhole(sector))
        graphics.drawCircle(FocusColor, pie.center, pie.radius, false, 0);
    else
        graphics.drawArcRect(pie.center, pie.radius, radiansOf(sector.startAngle), radiansOf(sector.endAngle),
                             FocusColor);
}

void PieChart::paintLabels(Graphics& graphics) {
    for (const PieSector& sector : layout().sectors) {
        if (sector.label.width == 0) continue;
        RectExt line(sector.label.x, sector.label.y, sector.label.width, PieSector::LabelLineHeight);
        for (const std::string& text : sector.labelLines) {
            chart_.font.draw(graphics, text, line, chart_.style.labelColor,
                             sector.labelAlignment | AlignMiddle);
            line.y += line.height;
        }
    }
}

void PieChart::paintLegend(Graphics& graphics) {
    const PieLayout& pie = layout();
    const RectExt shown = graphics.getClipBounds();
    for (size_t i = 0; i < pie.legend.entries().size(); ++i) {
        const auto& [symbol, text] = pie.legend.entries()[i];
        const std::optional<std::string>& rowName = chart_.rows()[i + 1].name;
        if (!rowName || symbol.y > bottomOf(shown) + text.height || bottomOf(symbol) + text.height < shown.y)
            continue;
        graphics.fillRectangle(pie.sectors[i].color, symbol);
        chart_.font.draw(graphics, *rowName, text, chart_.style.nameColor);
    }
}
