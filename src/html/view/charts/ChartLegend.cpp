#include "html/view/charts/ChartLegend.h"

#include <algorithm>

#include "html/view/charts/ChartGeometry.h"

ChartLegend::ChartLegend(Extent symbol) : symbol_(symbol), padding_(Utils::getPixelByDp(2)) {}

void ChartLegend::place(Entry& entry, int x, int y) const {
    entry.symbol = {x + padding_, y + (entry.text.height - symbol_.height) / 2, symbol_.width,
                    symbol_.height};
    entry.text.setLocation({x + symbolWidth(), y});
}

void ChartLegend::addInCell(const RectExt& cell) {
    add({cell.width - symbolWidth(), cell.height});
    place(entries_.back(), cell.x, cell.y);
}

Extent ChartLegend::stackSize(int gap) const {
    Extent size;
    for (const Entry& entry : entries_) {
        size.width = std::max(size.width, symbolWidth() + entry.text.width);
        size.height = advanced(size.height, entry.text.height + gap);
    }
    return size;
}

void ChartLegend::stack(int x, int y, int gap) {
    for (Entry& entry : entries_) {
        place(entry, x, y);
        y = advanced(y, entry.text.height + gap);
    }
}

int ChartLegend::flow(int width, int gap) {
    const auto stepOf = [&](const Entry& entry) { return symbolWidth() + entry.text.width + gap; };
    int total = 0;
    for (const Entry& entry : entries_) total = advanced(total, stepOf(entry));
    const int left = total <= width ? (width - total) / 2 : gap;
    int x = left, y = 0, lineHeight = 0;
    for (Entry& entry : entries_) {
        if (x > left && x + stepOf(entry) > width) {
            x = left;
            y = advanced(y, std::exchange(lineHeight, 0));
        }
        place(entry, x, y);
        x += stepOf(entry);
        lineHeight = std::max(lineHeight, entry.text.height);
    }
    return y + lineHeight;
}

void ChartLegend::moveDown(int by) {
    for (Entry& entry : entries_) entry.symbol.y += by, entry.text.y += by;
}
