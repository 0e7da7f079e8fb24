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
    /// How much of a page's or a view controller's top lies under the status bar, in points: on systems from
    /// version 7 on they reach under it, before that they begin below.
    int coveredByStatusBar() const;
    /// Pixels of a point.
    CGFloat scale() const;
};
