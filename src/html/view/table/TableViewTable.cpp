// The tags of tables.
#include "html/ViewTable.h"
#include "html/view/table/TableView.h"
#include "html/view/table/TdView.h"
#include "html/view/table/TrView.h"

ViewTable tableViews() {
    return {
        {TagTable, make<TableView>},
        {TagTr, make<TrView>},
        {TagTd, make<TdView>},
        {TagTh, make<TdView>},
    };
}
