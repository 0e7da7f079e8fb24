// What scripts know of menus.
#include "html/js/ScriptTable.h"
#include "html/js/controls/menus/JSContextMenuValue.h"

ScriptTable menuScripts() {
    return {
        .controls = {{TagContextmenu, &JSContextMenuValue::contextMenuClass_}},
    };
}
