// What scripts know of list rows.
#include "html/js/ScriptTable.h"
#include "html/js/controls/rows/JSRowValues.h"

ScriptTable rowScripts() {
    return {
        .controls = {{TagItem, &JSListItemValue::listItemClass_},
                     {TagListitem, &JSLineItemValue::lineItemClass_}},
        .classes = {&JSLineItemValue::lineItemClass_},
    };
}
