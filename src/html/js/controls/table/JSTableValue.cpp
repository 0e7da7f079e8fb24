#include "html/js/controls/table/JSTableValue.h"

#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptElements.h"
#include "html/view/table/TableParts.h"
#include "html/view/table/TableView.h"
#include "html/view/table/TdView.h"
#include "html/view/table/TrView.h"

using enum ScriptProperty::Access;

namespace {

ScriptValue objectOrNull(View* view, const ScriptClass& kind) {
    return view ? kind.of(view) : nullptr;
}

/// The second argument; the end for one that is missing or lies outside.
int indexOrEnd(ScriptCall& call, int count) {
    const int index = call[1].integer(-1);
    return index < 0 || index > count ? count : index;
}

bool hasOneOrTwo(const ScriptCall& call) {
    return call.count() == 1 || call.count() == 2;
}

ScriptProperty writableId(int number) {
    return {"id", number, Enumerable, [](View& view) { return view.getID(); },
            [](View& view, ScriptArgument id) { view.setID(id.text()); }};
}

/// Of that row among the table's child elements, which a "caption" or a hidden field may be too; the end for
/// no row.
int elementIndexOf(const TableView& table, int row) {
    const bool isThere = row < table.getRowCountIncludeHiddenTR();
    const Element* const wanted = isThere ? table.children[row]->getElement() : nullptr;
    int index = row;
    while (index < table.element->getElementCount() && table.element->getElement(index) != wanted) ++index;
    return index;
}

bool deleteRow(TableView& table, ScriptCall& call) {
    const int index = call[0].integer(-1);
    if (call.count() != 1 || index < 0 || index >= table.getRowCountIncludeHiddenTR()) return false;
    table.deleteChildView(elementIndexOf(table, index));
    return true;
}

bool insertRow(TableView& table, ScriptCall& call) {
    const int index = indexOrEnd(call, table.getRowCountIncludeHiddenTR());
    return hasOneOrTwo(call) && table.insertChildView(call[0].native<TrView>(), elementIndexOf(table, index));
}

ScriptValue getRowById(TableView& table, ScriptCall& call) {
    return objectOrNull(table.getRowById(call.text(0, 1)), JSTableRowValue::rowClass_);
}

ScriptValue getCellById(TableView& table, ScriptCall& call) {
    return objectOrNull(call.count() > 0 ? table.getCellById(call[0].text()) : nullptr,
                        JSTableColValue::cellClass_);
}

bool insertCell(TrView& row, ScriptCall& call) {
    const int index = indexOrEnd(call, row.element->getElementCount());
    return hasOneOrTwo(call) && row.insertChildView(call[0].native<TdView>(), index);
}

bool isAttached(const TdView& cell) {
    return cell.table() && cell.row()->isShown();
}

/// That of a lone cell for one outside the grid.
CellPlace placeOf(TdView& cell) {
    if (!isAttached(cell)) return {};
    cell.table()->initChilds();
    return cell.place;
}

/// As it is written, also where fewer rows follow.
int rowSpanOf(TdView& cell) {
    return isAttached(cell) ? std::max(1, cell.attributes->getAttribute_Int(AttrRowspan, 1)) : 1;
}

int cellIndexOf(TdView& cell) {
    for (int i = 0; isAttached(cell) && i < cell.row()->getMaxCols(); ++i) {
        if (&cell.row()->cellAt(i) == &cell) return i;
    }
    return 0;
}

}  // namespace

const ScriptClass JSTableValue::tableClass_{
    .name = "table",
    .base = &JSElementValue::elementClass_,
    .needsLayout = false,
    .properties = {ElementRows::id(0),
                   ElementRows::name(1),
                   {"objName", 2, ReadOnly, "table"},
                   {"className", 3, Enumerable, [](TableView& table) { return table.getCssClassName(); }},
                   {"rowSize // the number of rows", 4, Enumerable,
                    [](TableView& table) { return table.getRowCountIncludeHiddenTR(); }},
                   {"colSize // the number of columns", 5, Enumerable,
                    [](TableView& table) { return table.getClosCount(); }},
                   {"rows -> TableRow[]", 6, Enumerable,
                    [](TableView& table) {
                        return ScriptElements::of(JSTableRowValue::rowClass_, table.children);
                    }}},
    .methods =
        {{"deleteRow(index) -> boolean // with what is typed there", deleteRow},
         {"insertRow(tableRow, index?) -> boolean // also moves a row of the table, with what is typed there",
          insertRow},
         {"getRowById(id) -> TableRow or null", getRowById},
         {"getCellById(id) -> TableCell or null", getCellById}},
};

const ScriptClass JSTableRowValue::rowClass_{
    .name = "TableRow",
    .base = &JSElementValue::elementClass_,
    .construct = [](ScriptCall& call) { return TableParts::createDetached(call.page(), "tr"); },
    .needsLayout = false,
    .properties = {writableId(0),
                   {"name -> undefined", 1, ReadOnly, [](TrView&) { return ScriptValue(); }},
                   {"objName", 2, ReadOnly, "tablerow"},
                   ElementRows::className(3),
                   {"rowIndex", 4, ReadOnly, [](TrView& row) { return std::to_string(row.getRowIndex()); }},
                   {"cells -> TableCell[]", 5, ReadOnly,
                    [](TrView& row) {
                        return ScriptElements::of(JSTableColValue::cellClass_, row.children);
                    }}},
    .methods = {{"insertCell(tableCell, index?) -> boolean", insertCell}},
};

const ScriptClass JSTableColValue::cellClass_{
    .name = "TableCell",
    .base = &JSElementValue::elementClass_,
    .construct = [](ScriptCall& call) { return TableParts::createDetached(call.page(), "td"); },
    .needsLayout = false,
    .properties = {writableId(0),
                   {"objName", 1, ReadOnly, "tablecell"},
                   {"rowIndex", 2, ReadOnly,
                    [](TdView& cell) {
                        if (!cell.getPage()) return -1;  // as its row
                        return isAttached(cell) ? cell.row()->getRowIndex() : 0;
                    }},
                   {"colSpan", 3, ReadOnly,
                    [](TdView& cell) { return std::to_string(placeOf(cell).colspan); }},
                   {"rowSpan", 4, ReadOnly, rowSpanOf},
                   {"cellIndex", 5, ReadOnly, cellIndexOf},
                   {"innerHTML // the markup inside", 6, Enumerable,
                    [](TdView& cell) { return cell.toInnerHTML(); },
                    [](TdView& cell, ScriptArgument markup) { cell.setInnerHtml(markup.text()); }},
                   ElementRows::className(7)},
};
