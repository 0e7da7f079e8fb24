#include "html/js/controls/pickers/JSTimeWindowValue.h"

#include "html/js/CallbackRow.h"
#include "html/view/pickers/TimeWindow.h"

using enum ScriptProperty::Access;

static ScriptProperty timeValue(const char* name, int number) {
    return {name, number, Enumerable, [](TimeWindow& window) { return window.getTimeValue(); },
            [](TimeWindow& window, ScriptArgument value) { window.setInitialValue(value.text()); }};
}

const ScriptClass JSTimeWindowValue::timeWindowClass_{
    .name = "TimeWindow",
    .construct = [](ScriptCall& call) { return new TimeWindow(call.page()); },
    .properties = {{"className", 0, Enumerable},
                   {"mode", 1, Enumerable, [](TimeWindow& window) { return window.getMode(); },
                    [](TimeWindow& window, ScriptArgument value) { window.setMode(value.text()); }},
                   callbackRow<TimeWindow, &TimeWindow::callback>(2),
                   timeValue("result", 3),
                   {"objName", 4, ReadOnly, "timewindow"},
                   timeValue("initialvalue", 5),
                   {"format", 6, Enumerable, [](TimeWindow& window) { return window.getDateFormat(); },
                    [](TimeWindow& window, ScriptArgument value) { window.setDateFormat(value.text()); }}},
    .methods = {{"startWindow()", [](TimeWindow& window) { window.startWindow(); }},
                {"isSuccess() -> boolean", [](TimeWindow& window) { return window.isConfirmed(); }}},
};
