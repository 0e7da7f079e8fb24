// What scripts know of grids.
#include "html/js/ScriptTable.h"
#include "html/js/controls/grid/JSGridValue.h"

ScriptTable gridScripts() {
    return {
        .controls =
            {
                {TagGrid, &JSGridValue::gridClass_},
                {TagCell, &JSGridCellValue::cellClass_},
            },
    };
}
