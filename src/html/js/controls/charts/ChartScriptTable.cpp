// What scripts know of the canvas.
#include "html/js/ScriptTable.h"
#include "html/js/controls/charts/JSCanvasValue.h"

ScriptTable chartScripts() {
    return {.controls = {{TagCanvas, &JSCanvasValue::canvasClass_}}};
}
