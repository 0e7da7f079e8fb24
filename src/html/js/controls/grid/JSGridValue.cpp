#include "html/js/controls/grid/JSGridValue.h"

#include "html/HtmlPage.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptElements.h"
#include "html/view/grid/GridCell.h"
#include "html/view/grid/GridView.h"

using enum ScriptProperty::Access;

namespace {

void setSelectedIndex(GridView& grid, ScriptArgument value) {
    const int index = value.integer(0);
    if (grid.getGridCellViewByIndex(index) && index != grid.getSelectedIndex()) grid.setSelectedIndex(index);
}

ScriptValue getCells(GridView& grid) {
    if (grid.children.empty()) return nullptr;
    return ScriptElements::of(JSGridCellValue::cellClass_, grid.children);
}

/// Null when there is nothing to look for or at, undefined when nothing is found.
ScriptValue getCell(GridView& grid, ScriptCall& call) {
    const JRef<String*> id = call.text(0, 1);
    if (isEmpty(id) || grid.children.empty()) return nullptr;
    const HtmlPage* page = grid.getPage();
    std::vector<View*> found = page ? page->viewsById.views(id) : std::vector<View*>();
    std::erase_if(found, [&grid](const View* view) { return view->parent != &grid; });
    if (found.size() < 2) return found.empty() ? ScriptValue() : JSGridCellValue::cellClass_.of(found[0]);
    for (const JRef<View*>& cell : grid.children)
        if (cell->getID()->equals(id)) return JSGridCellValue::cellClass_.of(cell);
    return {};
}

ScriptValue getCellByIndex(GridView& grid, ScriptCall& call) {
    GridCell* cell = call.count() == 1 ? grid.getGridCellViewByIndex(call[0].integer(0)) : nullptr;
    return cell ? JSGridCellValue::cellClass_.of(cell) : nullptr;
}

bool append(GridView& grid, ScriptCall& call) {
    return (call.count() == 1 || call.count() == 2) &&
           grid.appendHtml(call[0].text(), call[1].integer(0) == 1);
}

}  // namespace

const ScriptClass JSGridValue::gridClass_{
    .name = "grid",
    .base = &JSElementValue::elementClass_,
    .needsLayout = false,
    .properties = {ElementRows::id(0),
                   {"selectedIndex // of the tile that was tapped last. Writing it takes the mark off that "
                    "one and gives none",
                    1, Enumerable, [](GridView& grid) { return grid.getSelectedIndex(); }, setSelectedIndex},
                   {"objName", 2, ReadOnly, "grid"},
                   {"innerHTML // the markup inside; an empty one changes nothing", 3, Enumerable,
                    [](GridView& grid) { return grid.getInnerHtml(); },
                    [](GridView& grid, ScriptArgument markup) { grid.setInnerHtml(markup.text()); }}},
    .methods = {{"getCells() -> gridcell[] or null", getCells},
                {"getCell(id) -> gridcell or undefined", getCell},
                {"getCellByIndex(index) -> gridcell or null", getCellByIndex},
                {"append(markup, 1?) -> boolean // with 1 before the others", append}},
};

const ScriptClass JSGridCellValue::cellClass_{
    .name = "gridcell",
    .base = &JSElementValue::elementClass_,
    .needsLayout = false,
    .properties = {ElementRows::id(0),
                   {"index // its place, from 0", 1, ReadOnly, [](GridCell& cell) { return cell.index; }},
                   {"objName", 2, ReadOnly, "gridcell"},
                   {"isshowtip // whether the badge is shown", 3, Enumerable,
                    [](GridCell& cell) { return cell.getIsShowTip(); },
                    [](GridCell& cell, ScriptArgument value) { cell.setIsShowTip(value.boolean(false)); }},
                   {"tiptext // the badge's", 4, Enumerable, [](GridCell& cell) { return cell.getTipText(); },
                    [](GridCell& cell, ScriptArgument text) { cell.setTipText(text.text()); }}},
};
