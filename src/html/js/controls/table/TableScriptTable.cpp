// What scripts know of tables.
#include "html/js/ScriptTable.h"
#include "html/js/controls/table/JSTableValue.h"

ScriptTable tableScripts() {
    return {
        .controls =
            {
                {TagTable, &JSTableValue::tableClass_},
                {TagTr, &JSTableRowValue::rowClass_},
                {TagTd, &JSTableColValue::cellClass_},
            },
        .classes = {&JSTableRowValue::rowClass_, &JSTableColValue::cellClass_},
    };
}
