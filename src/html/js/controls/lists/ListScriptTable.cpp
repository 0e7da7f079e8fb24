// What scripts know of lists and toggles.
#include "html/js/ScriptTable.h"
#include "html/js/controls/lists/JSListValue.h"
#include "html/js/controls/lists/JSToggleViewValue.h"

ScriptTable listScripts() {
    return {
        .controls =
            {
                {TagList, &JSListValue::listClass_},
                {TagToggle, &JSToggleViewValue::toggleClass_},
            },
    };
}
