// What scripts know of native components.
#include "html/js/ScriptTable.h"
#include "html/js/controls/components/JSNativeComponentValue.h"

ScriptTable componentScripts() {
    return {
        .controls = {{TagNativecomponent, &JSNativeComponentValue::nativeComponentClass_}},
    };
}
