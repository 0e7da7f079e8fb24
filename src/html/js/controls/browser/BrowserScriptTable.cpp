// What scripts know of embedded web pages.
#include "html/js/ScriptTable.h"
#include "html/js/controls/browser/JSHtmlViewValue.h"

ScriptTable browserScripts() {
    return {
        .controls = {{TagBrowser, &JSHtmlViewValue::browserClass_}},
        .classes = {&JSHtmlViewValue::browserClass_},
    };
}
