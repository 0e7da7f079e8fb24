// The device's screen. Its measures stay those of the upright device, also in landscape.
#pragma once

#include "platform/base/CGGeometry.h"

class UIScreen {
  public:
    static UIScreen& mainScreen();
    /// Points.
    CGRect bounds() const;
    /// The bounds without the status bar (20 points at the top).
    CGRect applicationFrame() const;
    /// Pixels of a point.
    CGFloat scale() const;
};
