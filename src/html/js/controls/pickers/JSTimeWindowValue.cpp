#include "html/js/controls/pickers/JSTimeWindowValue.h"

#include "html/js/FieldRows.h"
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
                   {"mode // 'date' or 'time'", 1, Enumerable,
                    [](TimeWindow& window) { return window.getMode(); },
                    [](TimeWindow& window, ScriptArgument value) { window.setMode(value.text()); }},
                   FieldRows::callback<&TimeWindow::callback>(2),
                   timeValue("result // what the user has chosen, or after Cancel the initial value: "
                             "onCallback runs then, too, so ask isSuccess()",
                             3),
                   {"objName", 4, ReadOnly, "timewindow"},
                   timeValue(
                       "initialvalue // in the format: '2024-06-01', or '12:30' for HH:mm; anything else "
                       "becomes the present. Set mode and format before it",
                       5),
                   {"format // 'yyyy-MM-dd', 'yyyy-MM', or with slashes, though the result has dashes; "
                    "'HH:mm:ss', 'HH:mm'",
                    6, Enumerable, [](TimeWindow& window) { return window.getDateFormat(); },
                    [](TimeWindow& window, ScriptArgument value) { window.setDateFormat(value.text()); }}},
    .methods = {{"startWindow()", [](TimeWindow& window) { window.startWindow(); }},
                {"isSuccess() -> boolean", [](TimeWindow& window) { return window.isConfirmed(); }}},
};
