#include "event/EventManager.h"

#include "kestclient/KestClientMain.h"

EventManager* EventManager::getInstance() {
    return KestClientMain::getInstance()->eventManager();
}

EventManager::EventManager() = default;

EventManager::~EventManager() {
    for (auto& module : modules_) module.reset();
}

Module* EventManager::getModule(int module) const {
    return module >= 0 && module < ModuleCount ? modules_[module].get() : nullptr;
}

void EventManager::postEvent(int module, EventObj* event) {
    KestClientMain::postEvent(module, event);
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
    KestClientMain::postEvent(targetModule, event);
}

void Module::stopTimer(unsigned int timerId) {
    EventManager::getInstance()->stopTimer(timerId);
}
