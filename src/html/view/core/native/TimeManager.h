// Timers that carry an engine event: a callback event's function is called when the timer fires, any other
// event goes to the module that it names as its source.
#pragma once

#include <memory>

#include "platform/loop/NSTimer.h"

class EventObj;

class TimeManager : public Weakable {
  public:
    /// Keep it to stop the timer. Dropping it changes nothing: the run loop keeps a running timer.
    using Timer = std::shared_ptr<NSTimer>;

    static TimeManager* getInstance();
    /// Seconds. The event belongs to the timer: it goes after firing, or when a repeating timer is stopped.
    Timer SetTimer(double seconds, EventObj* event, bool repeats);
    bool isTimerValid(const Timer& timer) const { return timer != nullptr; }
    /// Stops it and empties the reference.
    void stopTimer(Timer& timer);
};
