#include "event/EventManager.h"

#include <deque>
#include <mutex>

#include "event/AppEvents.h"
#include "platform/loop/RunLoop.h"

namespace {

/// The events that wait for their handlers. At most one call of the run loop is under way for them, so that
/// a handler that lets the loop run (while it waits for an answer) never has another one start inside it.
struct EventQueue {
    std::mutex lock;
    std::deque<std::unique_ptr<EventObj>> events;
    bool open = false;
    bool scheduled = false;
};
EventQueue queue;

EventManager* current = nullptr;

void handleNextEvent() {
    std::unique_ptr<EventObj> event;
    {
        const std::lock_guard lock(queue.lock);
        if (!queue.events.empty()) {
            event = std::move(queue.events.front());
            queue.events.pop_front();
        }
    }
    if (event) EventManager::getInstance()->processSystemEvent(event.release());
    const std::lock_guard lock(queue.lock);
    queue.scheduled = !queue.events.empty();
    if (queue.scheduled) RunLoop::main().post(handleNextEvent);
}

}  // namespace

EventManager* EventManager::getInstance() {
    static EventManager withoutModules;
    return current ? current : &withoutModules;
}

EventManager::EventManager() = default;

EventManager::~EventManager() {
    if (current == this) current = nullptr;
    for (auto& module : modules_) module.reset();
}

void EventManager::openQueue() {
    current = this;
    const std::lock_guard lock(queue.lock);
    queue.open = true;
}

void EventManager::closeQueue() {
    const std::lock_guard lock(queue.lock);
    queue.open = false;
    queue.events.clear();
}

void EventManager::init(const std::function<std::unique_ptr<Module>(int module)>& make) {
    for (int module = 0; module < ModuleCount; module++) modules_[module] = make(module);
    for (int module = 0; module < ModuleCount; module++) postEvent(module, new InitEvent());
}

Module* EventManager::getModule(int module) const {
    return module >= 0 && module < ModuleCount ? modules_[module].get() : nullptr;
}

void EventManager::postEvent(int module, EventObj* event) {
    std::unique_ptr<EventObj> owned(event);
    event->targetModule = module;
    const std::lock_guard lock(queue.lock);
    if (!queue.open) return;
    queue.events.push_back(std::move(owned));
    if (queue.scheduled) return;
    queue.scheduled = true;
    RunLoop::main().post(handleNextEvent);
}

int EventManager::handleEvent(int module, EventObj* event) {
    const std::unique_ptr<EventObj> owned(event);
    Module* handler = getModule(module);
    return handler && event ? handler->handleEvent(*event) : 0;
}

bool EventManager::processSystemEvent(EventObj* event) {
    const std::unique_ptr<EventObj> owned(event);
    Module* handler = getModule(event->targetModule);
    if (!handler) return false;
    if (observer_) observer_(*event);
    handler->handleEvent(*event);
    return true;
}

void EventManager::stopTimer(unsigned int) {}

void Module::aSend(int targetModule, EventObj* event) {
    event->sourceModule = getModuleId();
    EventManager::postEvent(targetModule, event);
}

void Module::stopTimer(unsigned int timerId) {
    EventManager::getInstance()->stopTimer(timerId);
}
