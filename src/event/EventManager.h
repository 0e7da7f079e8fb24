// Owns the five numbered modules and hands events to them.
#pragma once

#include <array>
#include <functional>
#include <memory>

#include "event/Module.h"

class EventManager {
  public:
    /// The running client's event manager. While none runs it has no modules and drops what is posted.
    static EventManager* getInstance();

    EventManager();
    ~EventManager();

    /// Between these two it is the client's manager, and its queue takes events. Closing drops those that
    /// wait.
    void openQueue();
    void closeQueue();
    /// Has the five modules made and queues an InitEvent to each, in the order of their numbers.
    void init(const std::function<std::unique_ptr<Module>(int module)>& make);
    /// The module, or none before init and for other numbers.
    Module* getModule(int module) const;
    /// Queues the event, which belongs to the queue from then on. Any thread may call this.
    static void postEvent(int module, EventObj* event);
    /// Runs the module's handler at once and deletes the event.
    int handleEvent(int module, EventObj* event);
    /// Hands an event of the queue to its module and deletes it; false when it has no module.
    bool processSystemEvent(EventObj* event);
    void stopTimer(unsigned int timerId);

    /// Sees every event of the queue just before its handler; for the headless driver.
    void setObserver(std::function<void(const EventObj&)> observer) { observer_ = std::move(observer); }

  private:
    std::array<std::unique_ptr<Module>, ModuleCount> modules_;
    std::function<void(const EventObj&)> observer_;
};
