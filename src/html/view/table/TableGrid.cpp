#include "html/view/table/TableGrid.h"

#include <algorithm>

namespace {

/// Cuts the spans to what there is room for, and answers how many columns the widest row needs.
int getcols(const TableGrid::Rows& rows, int mostCells) {
    const int rowCount = static_cast<int>(rows.size());
    std::vector<int> needs(rows.size());
    int widest = 0;
    for (int row = 0; row < rowCount; ++row) {
        const int cellCount = static_cast<int>(rows[row].size());
        for (int i = 0; i < cellCount; ++i) {
            CellPlace& cell = *rows[row][i];
            const int room = mostCells - needs[row];
            cell.rowspan = std::clamp(cell.rowspan, 1, rowCount - row);
            if (cell.colspan > room) cell.colspan = room > i ? room : 1;
            cell.colspan = std::max(cell.colspan, 1);
            const int neededBelow = i + 1 == cellCount ? 1 : cell.colspan;
            for (int below = row + 1; below < row + cell.rowspan; ++below) needs[below] += neededBelow;
            needs[row] += cell.colspan;
        }
        widest = std::max(widest, needs[row]);
    }
    return widest;
}

}  // namespace

int TableGrid::initTdviews(const Rows& rows, int mostCells, int leastColumns) {
    // For each column the first row in which no cell from above covers it.
    std::vector<int> freeFrom(std::max(leastColumns, getcols(rows, mostCells)));
    const auto columns = [&freeFrom] { return static_cast<int>(freeFrom.size()); };
    for (int row = 0; row < static_cast<int>(rows.size()); ++row) {
        int column = 0;
        for (CellPlace* cell : rows[row]) {
            while (column < columns() && freeFrom[column] > row) ++column;
            if (column == columns()) freeFrom.push_back(0);  // no cell is dropped
            cell->row = row;
            cell->column = column;
            cell->colspan = std::min(cell->colspan, columns() - column);
            for (int i = 0; i < cell->colspan; ++i, ++column) {
                freeFrom[column] = std::max(freeFrom[column], row + cell->rowspan);
            }
        }
    }
    return columns();
}
