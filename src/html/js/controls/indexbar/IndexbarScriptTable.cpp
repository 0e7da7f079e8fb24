// What scripts know of lists with an index.
#include "html/js/ScriptTable.h"
#include "html/js/controls/indexbar/JSIndexbarValue.h"

ScriptTable indexbarScripts() {
    return {
        .controls = {{TagIndexbar, &JSIndexbarValue::indexbarClass_}},
        .classes = {&JSIndexbarValue::indexbarClass_},
    };
}
