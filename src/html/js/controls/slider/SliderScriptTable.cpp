// What scripts know of sliders.
#include "html/js/ScriptTable.h"
#include "html/js/controls/slider/JSSliderValue.h"

ScriptTable sliderScripts() {
    return {.controls = {{TagSlider, &JSSliderValue::sliderClass_}}};
}
