// The pop-up that chooses the colour of a pen from ten.
#pragma once

#include <array>

#include "html/view/pens/PenPopup.h"

class penColorView : public PenPopup {
  public:
    static constexpr int HeightDp = 142;
    static constexpr std::array<unsigned, 10> Colors = {0xFFFF1177, 0xFFFE0000, 0xFFFF9700, 0xFFFFFF01,
                                                        0xFF23DD22, 0xFF10DDCC, 0xFF65A9FE, 0xFF6766CC,
                                                        0xFF888888, 0xFF000000};
    static constexpr int Red = 1, Black = 9;

    /// The function may remove the pop-up.
    penColorView(const CGRect& frame, int selectIndex, std::function<void(const UIColor&, int index)> chosen);
};
