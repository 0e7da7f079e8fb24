#include "html/js/client/JSProgressBarValue.h"

#include "view/progress/ProgressManager.h"
#include "view/window/WinManagerModule.h"

using enum ScriptProperty::Access;

namespace {

ProgressManager& box() {
    return *ProgressManager::getInstance();
}

JSProgressBarValue* construct(ScriptCall&) {
    if (WinManagerModule* windows = WinManagerModule::instance()) windows->createProgressPage();
    return new JSProgressBarValue;
}

void setTimeoutCallback(ScriptCall& call) {
    if (const ScriptFunction function = call[0].function()) box().setTimeOutCallBackFun(function);
}

/// The box is a turning wheel with a text: it has no style and no measure.
void ignore(ScriptCall&) {}

}  // namespace

const ScriptClass JSProgressBarValue::progressBarClass_{
    .name = "ProgressBar",
    .construct = construct,
    .properties =
        {
            {"objName", 0, Enumerable, "progressbar"},
            {"timeout", 1, Enumerable, [](ScriptCall&) { return std::to_string(box().getTimeOutTime()); },
             [](ScriptCall& call) { box().setTimeOutTime(call[0].integer(0)); }},
            {"onTimeoutCallback", 2, Enumerable, {}, setTimeoutCallback},
        },
    .methods =
        {
            {"setStyle", 1, ignore},
            {"setMessage", 1, [](ScriptCall& call) { box().setMessage(call[0].text()->str()); }},
            {"setIndeterminate", 1, ignore},
            {"setMax", 1, ignore},
            {"setProgress", 1, ignore},
            {"show", 1, [](ScriptCall& call) { box().show(call[0].boolean(true)); }},
            {"cancel", 0, [](ScriptCall&) { box().hiddenProgressDialog(); }},
        },
};
