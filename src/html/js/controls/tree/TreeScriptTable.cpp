// What scripts know of trees.
#include "html/js/ScriptTable.h"
#include "html/js/controls/tree/JSTreeValues.h"

ScriptTable treeScripts() {
    return {
        .controls = {{TagTree, &JSTreeValue::treeClass_}},
        .classes = {&JSTreeItemValue::treeItemClass_},
    };
}
