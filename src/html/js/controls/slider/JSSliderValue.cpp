#include "html/js/controls/slider/JSSliderValue.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/view/slider/SliderView.h"

using namespace ElementRows;
using namespace FormRows;

const ScriptClass JSSliderValue::sliderClass_{
    .name = "slider",
    .base = &JSElementValue::elementClass_,
    .properties = {{"readonly", 0, Enumerable, [](SliderView& slider) { return slider.getReadonly(); },
                    [](SliderView& slider, ScriptArgument flag) { slider.setReadOnly(flag.boolean(true)); }},
                   disabled(1),
                   id(2),
                   name(3),
                   value(4),
                   {"step", 5, Enumerable, [](SliderView& slider) { return slider.getStep(); },
                    [](SliderView& slider, ScriptArgument text) { slider.setStep(text.text()); }},
                   {"isshowtoast", 6, Enumerable, [](SliderView& slider) { return slider.getShowToast(); },
                    [](SliderView& slider, ScriptArgument flag) { slider.setShowToast(flag.boolean(true)); }},
                   {"maxvalue", 7, Enumerable, [](SliderView& slider) { return slider.getMaxValue(); },
                    [](SliderView& slider, ScriptArgument text) { slider.setMaxValue(text.text()); }},
                   {"minvalue", 8, Enumerable, [](SliderView& slider) { return slider.getMinValue(); },
                    [](SliderView& slider, ScriptArgument text) { slider.setMinValue(text.text()); }},
                   className(9),
                   objName(10, "slider"),
                   attribute<AttrOnchange>("onchange", 11)},
};
