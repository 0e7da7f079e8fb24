#include "html/js/controls/bars/JSTabBarValue.h"

#include "html/js/controls/bars/PageBarRows.h"
#include "html/js/dom/JSElementValue.h"

using namespace PageBarRows;

const ScriptClass JSTabBarValue::tabBarClass_{
    .name = "tabBar",
    .base = &JSElementValue::elementClass_,
    .properties = barProperties("tabbar"),
    .methods = barMethods<JSTabBarCellValue::tabClass_>(
        "getTabs() -> tab[]", "getTab(id) -> tab or undefined", "getTabByIndex(index) -> tab or null"),
};

const ScriptClass JSTabBarCellValue::tabClass_{.name = "tab", .properties = entryProperties("tab")};
