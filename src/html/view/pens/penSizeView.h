// The pop-up that chooses the width of a pen: a slider, and a dot that shows the choice.
#pragma once

#include "html/view/pens/PenPopup.h"

class penSizeView : public PenPopup {
  public:
    static constexpr int HeightDp = 73;
    /// Widths run from 1 to 8 for drawing, and from 7 to 16 for characters, which are made smaller later.
    penSizeView(const CGRect& frame, CGFloat pointerX, int penSize, bool isTuYa,
                std::function<void(int width)> chosen);
};
