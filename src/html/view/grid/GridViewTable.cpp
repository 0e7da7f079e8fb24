// The tags of grids.
#include "html/ViewTable.h"
#include "html/view/grid/GridCell.h"
#include "html/view/grid/GridView.h"

ViewTable gridViews() {
    return {
        {TagGrid, make<GridView>},
        {TagCell, make<GridCell>},
    };
}
