// What scripts know of the record field. The recorder and the player come from "util".
#include "html/js/ScriptTable.h"
#include "html/js/sound/JSRecordViewValue.h"

ScriptTable soundScripts() {
    return {.controls = {{TagInput, &JSRecordViewValue::recordViewClass_, "record"}}};
}
