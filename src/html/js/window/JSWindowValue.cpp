#include "html/js/window/JSWindowValue.h"

#include <map>

#include "event/Alerts.h"
#include "event/CallbackFunEvent.h"
#include "html/HtmlPage.h"
#include "html/js/ScriptTable.h"
#include "html/js/dom/JSDocumentValue.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/window/JSLogValue.h"
#include "html/js/window/WindowMethods.h"
#include "html/view/core/native/TimeManager.h"
#include "os/base/Integer.h"
#include "view/window/WinManagerModule.h"

JSCtrlValue::JSCtrlValue(HtmlPage* page) : window_(page) {}

// ---- timers

TimeInfo::~TimeInfo() {
    stop();
}

void TimeInfo::stop() {
    TimeManager* timers = TimeManager::getInstance();
    if (timers->isTimerValid(timer)) timers->stopTimer(timer);
}

static JRef<TimeInfo*> timerOf(const HtmlPage* page, int id) {
    return page ? jrefCast<TimeInfo*>(page->timers->get(new Integer(id))) : nullptr;
}

/// Those of the page's earlier scripts, by what they do.
struct LeftTimers {
    std::multimap<std::tuple<std::string, int, bool>, WeakRef<TimeInfo>> timers;
    static auto keyOf(const TimeInfo& timer) {
        return std::tuple(timer.code->str(), timer.milliseconds, timer.once);
    }
    bool contains(const TimeInfo* timer) const {
        return timer &&
               std::ranges::any_of(timers, [timer](const auto& one) { return one.second.get() == timer; });
    }
};

void JSWindowValue::leaveTimers(HtmlPage& page) {
    HashMap& timers = *page.timers;
    if (timers.isEmpty()) return;
    LeftTimers& left = page.state<LeftTimers>();
    left.timers.clear();
    timers.beginInterate();
    for (int i = 0; i < timers.size(); i++) {
        const JRef<TimeInfo*> timer = jrefCast<TimeInfo*>(timers.valueAt(i));
        if (timer->code) left.timers.emplace(LeftTimers::keyOf(*timer), timer.get());
    }
    timers.endInterate();
}

/// None while no timer runs a script of the page.
struct RunningTimer {
    JRef<TimeInfo*> info;
};

bool JSWindowValue::isRepeating(const HtmlPage& page) {
    const auto* running = page.findState<RunningTimer>();
    const JRef<TimeInfo*> info = running ? running->info : nullptr;
    return info && !info->once && timerOf(&page, info->id) == info;
}

int JSWindowValue::startTimer(const JRef<String*>& code, const ScriptObject& function, int milliseconds,
                              bool once) {
    HtmlPage* page = getWindow();
    if (!page) return 0;
    JRef<TimeInfo*> info = new TimeInfo;
    info->window = this;
    info->id = ++timerCounter_;
    info->milliseconds = milliseconds;
    info->once = once;
    const bool isByUser = page->script && page->script->start() == JScript::Start::ByUser;
    if (once && isByUser) info->start = JScript::Start::Later;
    info->code = code;
    info->function = function;
    if (auto* left = page->findState<LeftTimers>()) {
        if (const auto same = code ? left->timers.find(LeftTimers::keyOf(*info)) : left->timers.end();
            same != left->timers.end()) {
            const TimeInfo* earlier = same->second.get();
            left->timers.erase(same);
            if (earlier && timerOf(page, earlier->id).get() == earlier) removeTimer(earlier->id);
        }
        while (left->contains(timerOf(page, info->id).get())) info->id = ++timerCounter_;
    }
    // Another window object of this page counts its timers itself: the later of two with one id replaces the
    // earlier, which ends with its record.
    page->timers->put(new Integer(info->id), info);
    // A repeating timer without a pause would leave nobody else a turn.
    const double seconds = std::max(1, milliseconds) / 1000.0;
    auto* firing = new CallbackFunEvent(TimerCallback, info.get());
    info->timer = TimeManager::getInstance()->SetTimer(seconds, firing, !once);
    return info->id;
}

void JSWindowValue::TimerCallback(void* timeInfo) {
    const auto& info = *static_cast<TimeInfo*>(timeInfo);  // alive: its end stops the timer
    info.window->onTimer(info.id);
}

void JSWindowValue::onTimer(int id) {
    const JRef<HtmlPage*> page = getWindow();
    // Held while it fires: its own script may clear or replace it.
    const JRef<TimeInfo*> info = timerOf(page.get(), id);
    const JRef<JScript*> script = page ? page->script : nullptr;
    if (!info || !script) return;
    // The function of a page that has closed, or was loaded anew, ends with its scripts.
    if (!info->code && !info->function) return removeTimer(id);
    const JRef<TimeInfo*> before = std::exchange(page->state<RunningTimer>().info, info);
    const bool isWell = script->callTimer(info->code, info->function, info->start);
    page->state<RunningTimer>().info = before;
    if (!isWell) Utils::showAlert(AlertPlain, newString("tips"), newString("execute script error"));
    if (info->once && timerOf(page.get(), id) == info) removeTimer(id);
}

void JSWindowValue::stopTimer(int id) {
    if (const JRef<TimeInfo*> info = timerOf(getWindow(), id)) info->stop();
}

void JSWindowValue::removeTimer(int id) {
    stopTimer(id);
    if (HtmlPage* page = getWindow()) page->timers->remove(new Integer(id));
}

namespace {

template <bool once>
ScriptValue setTimer(JSWindowValue& window, ScriptCall& call) {
    if (!window.getWindow()) return {};
    int milliseconds = 0;
    call[1].toInt32(milliseconds);
    const ScriptObject function = call[0].isString() ? ScriptObject() : call[0].function();
    if (call[0].isUndefined()) noteScriptFault("A timer needs a function: write \"save\", not \"save()\"");
    return window.startTimer(function ? nullptr : call[0].text(), function, milliseconds, once);
}

ScriptValue clearTimer(JSWindowValue& window, ScriptCall& call) {
    int id = 0;
    if (!call[0].toInt32(id) || id == 0 || !window.getWindow()) return {};
    window.removeTimer(id);
    return id;
}

/// The window object of the page that opened this one; null when there is none.
ScriptValue opener(HtmlPage& page) {
    const JRef<Window*> window = page.appWindow();
    if (!window) return nullptr;
    HtmlPage* found = window->openerOf(page);
    if (!found && window->pages->length() <= 1) {
        const WinManagerModule& windows = *WinManagerModule::instance();
        const Window* previous =
            window->opener ? window->opener.get() : windows.windowAt(windows.indexOf(*window) - 1);
        if (previous) found = previous->getPageBelowAlerts().get();
    }
    return found ? JSWindowValue::windowClass_.of(new JSWindowValue(found->gettoppage())) : nullptr;
}

std::vector<ScriptMethod> allMethods() {
    std::vector<ScriptMethod> methods = {
        {"setInterval(run(), milliseconds) -> id // run is a function or a text", setTimer<false>},
        {"setTimeout(run(), milliseconds) -> id", setTimer<true>},
        {"clearInterval|clearTimeout(id) -> id // nothing for what can be no id", clearTimer},
    };
    for (const auto& more : {windowDialogMethods(), windowPageMethods(), windowDataMethods()}) {
        methods.insert(methods.end(), more.begin(), more.end());
    }
    return methods;
}

ScriptValue self(ScriptCall& call) {
    return call.self();
}

using enum ScriptProperty::Access;

std::vector<ScriptProperty> allProperties() {
    std::vector<ScriptProperty> properties = {
        {"Window|window|self -> window", 0, Once, self},
        {"", 1, ReadOnly, self},
        {"name -> text // the page's title", 2, Enumerable,
         [](HtmlPage& page) { return page.getName() ? ScriptValue(page.getName()) : ScriptValue(); },
         [](HtmlPage& page, ScriptArgument value) { page.setName(value.text()); }},
        {"objName", 3, Enumerable, "window"},
        {"id // of its <html>, for getWindowById and goHtmlPageById of util", 8, ReadOnly,
         [](HtmlPage& page) { return page.pageId; }},
        {"openner -> window or null // the page below, or that of the app which has opened this one. A page "
         "that takes another's place names it first in its onload or later: in the head it is the page that "
         "goes, for good. A timer that is set through another page's window may end one of that page's own: "
         "call a function there that sets it",
         -1, Once, opener},
        {"Document|document -> document", -1, Once,
         [](HtmlPage& page) { return JSDocumentValue::documentClass_.of(new JSDocumentValue(&page)); }},
        // Until "Log" is named, "log" is the window's own method.
        {"Log|log -> Log", -1, Once,
         [](HtmlPage& page) { return JSLogValue::logClass_.of(new JSLogValue(&page)); }},
    };
    for (const ScriptTable& table : allScriptTables()) {
        properties.insert(properties.end(), table.globals.begin(), table.globals.end());
    }
    return properties;
}

}  // namespace

const ScriptClass JSWindowValue::windowClass_{
    .name = "window",
    .properties = allProperties(),
    .methods = allMethods(),
};
