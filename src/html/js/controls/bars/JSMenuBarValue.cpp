#include "html/js/controls/bars/JSMenuBarValue.h"

#include "html/js/controls/bars/PageBarRows.h"
#include "html/js/dom/JSElementValue.h"

using namespace PageBarRows;

const ScriptClass JSMenuBarValue::menuBarClass_{
    .name = "menuBar",
    .base = &JSElementValue::elementClass_,
    .properties = barProperties("menubar"),
    .methods = barMethods<JSMenuCellValue::menuClass_>("getMenus() -> menubarmenu[]",
                                                       "getMenu(id) -> menubarmenu or undefined",
                                                       "getMenuByIndex(index) -> menubarmenu or null"),
};

const ScriptClass JSMenuCellValue::menuClass_{.name = "menubarmenu",
                                              .properties = entryProperties("menubarmenu")};
