// A role of views that take the wheel themselves, so that no scroll view behind them gets it.
#pragma once

#include "platform/base/CGGeometry.h"

class WheelTarget {
  public:
    /// The point is on the screen. Notches may be fractions, and count up when the wheel turns away from the
    /// user.
    virtual void wheelTurned(CGPoint at, double notches) = 0;

  protected:
    ~WheelTarget() = default;
};
