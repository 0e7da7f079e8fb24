// What scripts know of the bars of a page.
#include "html/js/ScriptTable.h"
#include "html/js/controls/bars/JSFooterValue.h"
#include "html/js/controls/bars/JSHeaderValue.h"

ScriptTable barScripts() {
    return {
        .controls =
            {
                {TagHeader, &JSHeaderValue::headerClass_},
                {TagFooter, &JSFooterValue::footerClass_},
            },
    };
}
