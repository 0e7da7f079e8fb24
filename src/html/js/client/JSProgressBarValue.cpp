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
    if (const ScriptFunction function = call[0].function())
        box().setTimeOutCallBackFun(function, call.page());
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
            {"timeout // milliseconds, of which whole seconds count; once it has passed, it and its "
             "function are gone: set both anew before the next show()",
             1, Enumerable,
             [](ScriptCall& call) { return std::to_string(box().getTimeOutTime(call.page())); },
             [](ScriptCall& call) { box().setTimeOutTime(call[0].integer(0), call.page()); }},
            {"onTimeoutCallback -> function() // in place of hiding the box",
             2,
             Enumerable,
             {},
             setTimeoutCallback},
        },
    .methods =
        {
            {"setStyle(ignored...) // has no effect", ignore},
            {"setMessage(text) // goes with the box: call it before each show()",
             [](ScriptCall& call) { box().setMessage(call[0].text()->str(), call.page()); }},
            {"setIndeterminate(ignored...) // has no effect", ignore},
            {"setMax(ignored...) // has no effect", ignore},
            {"setProgress(ignored...) // has no effect", ignore},
            {"show(isBlocking?) // with false the user can close it; else only when its end may not come",
             [](ScriptCall& call) {
                 // Of a page that has closed nobody would take the box away.
                 if (HtmlPage* page = call.page()) box().show(call[0].boolean(true), page);
             }},
            {"cancel() // the page's own box; of a page that has shown none, those of its app",
             [](ScriptCall& call) { box().hiddenProgressDialog(call.page()); }},
        },
};
