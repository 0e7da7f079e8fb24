// What scripts know of lists.
#include "html/js/ScriptTable.h"
#include "html/js/controls/lists/JSListValue.h"

ScriptTable listScripts() {
    return {
        .controls =
            {
                {TagList, &JSListValue::listClass_},
            },
    };
}
