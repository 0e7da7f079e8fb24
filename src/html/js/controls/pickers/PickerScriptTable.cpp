// What scripts know of the panel for dates and times.
#include "html/js/ScriptTable.h"
#include "html/js/controls/pickers/JSTimeWindowValue.h"

ScriptTable pickerScripts() {
    return {
        .classes = {&JSTimeWindowValue::timeWindowClass_},
    };
}
