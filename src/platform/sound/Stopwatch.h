// Time on the run loop's clock that can be halted: how far a recording or a playback has come.
#pragma once

#include <cmath>
#include <optional>

#include "platform/loop/RunLoop.h"

class Stopwatch {
  public:
    bool isRunning() const { return since_.has_value(); }
    /// To the microsecond, so that a whole second isn't read as a little less.
    double seconds() const {
        return std::round((before_ + (since_ ? RunLoop::main().now() - *since_ : 0)) * 1e6) / 1e6;
    }
    void setSeconds(double seconds) {
        before_ = seconds;
        if (since_) since_ = RunLoop::main().now();
    }
    void run() {
        if (!since_) since_ = RunLoop::main().now();
    }
    void halt() {
        before_ = seconds();
        since_.reset();
    }

  private:
    double before_ = 0;
    std::optional<double> since_;
};
