// A word on a small tinted pill: the state of the thing beside it.
#pragma once

#include "platform/controls/UILabel.h"

class Badge : public UILabel {
  public:
    Badge();
    /// Takes the size of its text; without one it is hidden.
    void show(const std::string& text, unsigned paletteColor);
    CGSize sizeThatFits(CGSize available) const override;
};
