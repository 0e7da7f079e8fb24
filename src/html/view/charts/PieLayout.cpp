#include "html/view/charts/PieLayout.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "html/view/bars/FittedTitle.h"
#include "html/view/charts/ChartGeometry.h"

using enum LegendPlace;

namespace {

constexpr double Degree = std::numbers::pi / 180;
constexpr double FullTurn = 360;
constexpr int RimGapDp = 4;
constexpr int LabelSteps = 15;                 // from the rim to the centre
constexpr double LeastLabelledShare = 0.0005;  // less is thinner than a pixel, and would read "0%"

int margin() {
    return Utils::getScreenWidthNum(5);
}
bool isAside(LegendPlace place) {
    return place == Left || place == Right;
}

ChartLegend namesOf(const Chart& chart, int width) {
    ChartLegend legend({Utils::getPixelByDp(10), Utils::getPixelByDp(10)});
    if (chart.style.legend == Hidden) return legend;
    const int limit = (isAside(chart.style.legend) ? width / 4 : width - margin()) - legend.symbolWidth();
    for (size_t row = 1; row < chart.rows().size(); ++row)
        legend.add(chart.font.measure(chart.rows()[row].name.value_or(""), limit));
    return legend;
}

/// Of several series the last one counts.
double valueOf(const ChartRow& row) {
    return row.cells.empty() ? 0 : row.cells.back().value;
}

/// The colours come in turn, but the last sector doesn't repeat that of the first one, which it touches.
unsigned colorOf(const ChartStyle& style, size_t index, size_t count) {
    const std::vector<unsigned>& colors = style.palette;
    if (index + 1 < count || index < colors.size() || colors.size() < 2) return style.colorOf(index);
    const auto other = std::find_if(colors.begin() + long(index % colors.size()), colors.end(),
                                    [&](unsigned color) { return color != colors.front(); });
    return other == colors.end() ? ChartStyle::Black : *other;
}

/// The share, the angles, the colour and the label of each data row.
std::vector<PieSector> getDataAttribute(const Chart& chart) {
    const ChartRows& rows = chart.rows();
    const ChartStyle& style = chart.style;
    double sum = 0;
    for (size_t row = 1; row < rows.size(); ++row) sum += valueOf(rows[row]);

    std::vector<PieSector> sectors(rows.empty() ? 0 : rows.size() - 1);
    double angle = 0, percents = 0;
    for (size_t i = 0; i < sectors.size(); ++i) {
        const ChartRow& row = rows[i + 1];
        PieSector& sector = sectors[i];
        sector.color = colorOf(style, i, sectors.size());
        sector.share = sum == 0 ? 0 : valueOf(row) / sum;
        sector.startAngle = sector.endAngle = angle;
        if (!(sector.share > 0)) continue;

        // The last one takes the rest, cut to one decimal, so that the labels never add up to more than 100.
        const bool isLast = i > 0 && i + 1 == sectors.size();
        const double percent = isLast ? std::trunc((100 - percents) * 10 + 1e-6) / 10 : sector.share * 100;
        percents += percent;
        sector.endAngle = angle = isLast ? FullTurn : std::min(angle + sector.share * FullTurn, FullTurn);
        // Beside negative values the shares add up to more than the circle, and some get none of it.
        if (sector.share < LeastLabelledShare || sector.startAngle == FullTurn) continue;
        if (style.labelShowsName && row.name) sector.labelLines.push_back(*row.name);
        if (style.labelShowsValue) sector.labelLines.push_back(row.cells.back().text);
        if (style.labelShowsPercent) sector.labelLines.push_back(style.labelOf(percent) + "%");
    }
    return sectors;
}

/// One corner of the label stands in the sector's middle, so far from the centre; the label lies toward the
/// inside.
void getTextRc(PieSector& sector, Extent label, PointExt center, int distance) {
    const double angle = (sector.startAngle + sector.endAngle) / 2;
    const int x = int(center.x + std::sin(angle * Degree) * distance);
    const int y = int(center.y - std::cos(angle * Degree) * distance);
    const bool isRight = angle < 180, isLow = angle >= 90 && angle < 270;
    sector.label = {isRight ? x - label.width : x, isLow ? y - label.height : y, label.width, label.height};
    sector.labelAlignment = isRight ? AlignRight : AlignLeft;
}

/// Labels on top of each other can't be read. The largest sectors choose first; a smaller one's label moves
/// toward the centre until it is free, and is left out where it never is.
void placeLabels(PieLayout& layout, const ChartFont& font) {
    std::vector<PieSector*> sectors;
    for (PieSector& sector : layout.sectors)
        if (!sector.labelLines.empty()) sectors.push_back(&sector);
    std::ranges::stable_sort(sectors, std::greater(), &PieSector::share);

    std::vector<RectExt> taken;
    for (PieSector* sector : sectors) {
        Extent label{0, PieSector::LabelLineHeight * int(sector->labelLines.size())};
        for (std::string& line : sector->labelLines) {
            line = fittedTitle(newString(line), *font.font(), 2 * layout.radius)->str();
            label.width = std::max(label.width, font.widthOf(line));
        }
        const auto isFree = [&] {
            return std::ranges::none_of(taken, [&](const RectExt& other) {
                RectExt common;
                common.intersect(other, sector->label);
                return common.width > 0 && common.height > 0;
            });
        };
        const int step = std::max(layout.radius / LabelSteps, 1);
        int distance = layout.radius - Utils::getPixelByDp(RimGapDp);
        do {
            getTextRc(*sector, label, layout.center, distance);
            distance -= step;
        } while (!isFree() && distance > layout.radius / 3);
        if (isFree())
            taken.push_back(sector->label);
        else
            sector->label = {};
    }
}

/// Places the legend and answers the room that it leaves for the pie.
RectExt placeLegend(PieLayout& layout, const Chart& chart, Extent size) {
    const int edge = margin(), top = bottomOf(layout.title), titleHeight = layout.title.height;
    const LegendPlace place = chart.style.legend;
    ChartLegend& legend = layout.legend = namesOf(chart, size.width);
    if (isAside(place)) {
        const int width = size.width / 4, height = size.height - titleHeight;
        const int y = chart.style.showTitle ? top : 0;
        const int spare = height - legend.stackSize(Utils::getPixelByDp(4)).height;
        legend.stack(place == Left ? edge : size.width - width - edge, y + std::max(0, spare / 2), 0);
        return place == Left ? RectExt(width + 2 * edge, y, size.width - width - 3 * edge, size.height - y)
                             : RectExt(edge, top, size.width - width - 2 * edge, height - edge);
    }
    // Many names leave at least half of the room to the pie.
    const int lines = std::min(legend.flow(size.width, edge), (size.height - titleHeight) / 2);
    legend.moveDown(place == Top ? top : std::max(top, size.height - lines - edge));
    return {edge, place == Top ? top + lines : top, size.width - 2 * edge,
            size.height - lines - titleHeight - 2 * edge};
}

}  // namespace

PieLayout layOutPie(const Chart& chart, Extent size) {
    PieLayout layout;
    const Extent title =
        chart.style.showTitle ? chart.title.font.measure(chart.title.text, size.width) : Extent();
    layout.title = {(size.width - title.width) / 2, margin(), title.width, title.height};

    const RectExt room = placeLegend(layout, chart, size);
    const int side = std::max(0, std::min(room.width, room.height));
    layout.radius = side / 2;
    layout.center = {room.x + (room.width - side) / 2 + side / 2,
                     room.y + (room.height - side) / 2 + side / 2};
    layout.sectors = getDataAttribute(chart);
    placeLabels(layout, chart.font);
    return layout;
}

int getPreferHeight(const Chart& chart, int width) {
    const int title = chart.style.showTitle ? chart.title.font.lineHeight() : 0;
    ChartLegend legend = namesOf(chart, width);
    if (!isAside(chart.style.legend)) return limitedLength(width + title + legend.flow(width, margin()));
    return limitedLength(title +
                         std::max(legend.stackSize(Utils::getPixelByDp(4)).height, int(width * 0.75)));
}

std::optional<size_t> PieLayout::sectorAt(PointExt point) const {
    const double right = point.x - center.x, up = center.y - point.y;
    if (point == center || std::hypot(right, up) > radius) return {};
    const double angle = std::atan2(right, up) / Degree + (right < 0 ? FullTurn : 0);
    for (size_t i = 0; i < sectors.size(); ++i)
        if (sectors[i].share > 0 && angle >= sectors[i].startAngle && angle <= sectors[i].endAngle) return i;
    return {};
}
