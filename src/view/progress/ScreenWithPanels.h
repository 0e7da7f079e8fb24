// A screen that shows others in panels of its own. Boxes that tell something stand in the middle of the panel
// in use, not of the whole screen.
#pragma once

#include "platform/base/CGGeometry.h"

class ScreenWithPanels {
  public:
    /// In the screen's view; empty while no panel is open.
    virtual CGRect panelInUse() const = 0;

  protected:
    ~ScreenWithPanels() = default;
};
