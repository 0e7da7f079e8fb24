// What can handle events: the five numbered modules, pages and page views.
#pragma once

#include "event/EventObj.h"

class Module {
  public:
    virtual ~Module() = default;
    virtual int getModuleId() { return ModuleNone; }
    /// Handles one event of the queue. The dispatcher ignores the answer.
    virtual int handleEvent(EventObj& event) = 0;
    /// Handles an event of the user interface, delivered by direct call; 0 means not handled.
    virtual int handleUIEvent(EventObj&) { return 0; }

    /// Stamps the event with this module as its source and posts it. The queue owns it from then on.
    void aSend(int targetModule, EventObj* event);
    void stopTimer(unsigned int timerId);
};
