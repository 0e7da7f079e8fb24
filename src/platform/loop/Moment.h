// When something happened in this run, for whoever asks later how long ago that was: meanwhile the clock may
// be set, summer time may end, and the machine may sleep. What outlives the run is an NSDate.
#pragma once

#include "platform/loop/NSDate.h"

class Moment {
  public:
    /// The present.
    Moment();
    /// Seconds, to the microsecond.
    double ago() const;
    /// Of these the seconds in which the machine slept.
    double asleep() const;
    Moment earlier(double seconds) const;
    /// By the clock as it is set now.
    NSDate date() const { return NSDate::date().dateByAddingTimeInterval(-ago()); }

  private:
    double time_, sleepBefore_;
};
