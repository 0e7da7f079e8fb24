// How the time panel tells the view that opened it what the user has done. Both go straight to its
// handleEvent and never travel through the queue.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/String.h"

class PickerDateFinishEvent : public EventObj {
  public:
    PickerDateFinishEvent() : EventObj(EventPickerDateFinish) {}
    bool confirmed = false;
    bool isTurned = false;                // the wheels show something else than at first
    JRef<String*> value = newString("");  // "2014-05-17", "2014-05", "09:30" or "09:30:00"
};

class TimePanelCancelEvent : public EventObj {
  public:
    TimePanelCancelEvent() : EventObj(EventTimePanelCancel) {}
};
