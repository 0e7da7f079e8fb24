// Who takes the wheel himself: a view, so that no scroll view behind it gets it; or the delegate of a scroll
// view when neither that one nor any further out can go that way.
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

class WheelBeyondEdge {
  public:
    /// Points by which the content would have moved. False leaves it to the next one further out.
    virtual bool wheelTurnedBeyond(CGPoint way) = 0;

  protected:
    ~WheelBeyondEdge() = default;
};
