// A cross on a red disc in the upper right corner of a card: it takes the card's app away.
#pragma once

#include "Classes/common/TapControl.h"

class CloseMark : public TapControl {
  public:
    explicit CloseMark(CGFloat cardWidth);
    void drawRect(const CGRect& dirty, CGContext& context) override;
};
