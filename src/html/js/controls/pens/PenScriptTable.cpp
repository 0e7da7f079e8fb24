// What scripts know of signatures and handwriting.
#include "html/js/ScriptTable.h"
#include "html/js/controls/pens/JSPenValues.h"

ScriptTable penScripts() {
    return {.controls = {{TagHandsign, &JSHandsignValue::handsignClass_},
                         {TagHandwriting, &JSHandWritingValue::handWritingClass_}}};
}
