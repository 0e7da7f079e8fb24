// Finds the slot of each cell of a table, as its spans and those of the cells before it demand.
#pragma once

#include <vector>

/// Where a cell stands: its top left slot and how many it covers.
struct CellPlace {
    int row = 0;
    int column = 0;
    int rowspan = 1;
    int colspan = 1;
};

namespace TableGrid {

/// The cells of each row.
using Rows = std::vector<std::vector<CellPlace*>>;

/// Takes the spans as they are written and leaves places that all lie inside the grid. A colspan makes the
/// table no wider than its fullest row, which has mostCells. Answers the number of columns, at least
/// leastColumns.
int initTdviews(const Rows& rows, int mostCells, int leastColumns);

}  // namespace TableGrid
