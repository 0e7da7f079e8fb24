#include "html/view/core/native/TimeManager.h"

#include "event/CallbackFunEvent.h"
#include "event/EventManager.h"

namespace {

void fire(std::unique_ptr<EventObj>& event, bool repeats) {
    if (!event) return;
    if (event->typeId == EventCallbackFun) {
        const auto& call = static_cast<CallbackFunEvent&>(*event);
        if (call.callback) call.callback(call.data);
    } else if (!repeats) {  // the queue deletes what it is given
        const int module = event->sourceModule;
        EventManager::getInstance()->postEvent(module, event.release());
    } else if (Module* module = EventManager::getInstance()->getModule(event->sourceModule)) {
        module->handleEvent(*event);
    }
}

}  // namespace

TimeManager* TimeManager::getInstance() {
    static TimeManager manager;
    return &manager;
}

TimeManager::Timer TimeManager::SetTimer(double seconds, EventObj* event, bool repeats) {
    const auto kept = std::make_shared<std::unique_ptr<EventObj>>(event);
    return NSTimer::scheduledTimerWithTimeInterval(
        seconds, this, [kept, repeats](NSTimer&) { fire(*kept, repeats); }, repeats);
}

void TimeManager::stopTimer(Timer& timer) {
    if (timer) timer->invalidate();
    timer.reset();
}
