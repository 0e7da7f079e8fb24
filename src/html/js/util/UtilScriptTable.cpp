// The "util" object of every page.
#include "html/js/ScriptTable.h"
#include "html/js/util/JSUtilValue.h"

ScriptTable utilScripts() {
    return {
        .globals = {{"Util|util -> Util", -1, ScriptProperty::Once,
                     [](HtmlPage& page) { return JSUtilValue::utilClass_.of(new JSUtilValue(&page)); }}},
    };
}
