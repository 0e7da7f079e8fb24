// A call that a timer makes when it fires. It never travels through the queue.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"

class CallbackFunEvent : public EventObj {
  public:
    using Callback = void (*)(void*);
    CallbackFunEvent() : EventObj(EventCallbackFun) {}
    CallbackFunEvent(Callback function, void* argument)
        : EventObj(EventCallbackFun), callback(function), data(argument) {}
    Callback callback = nullptr;
    void* data = nullptr;
};
