// A dark panel over a tool bar that points down at the tool which has opened it.
#pragma once

#include "platform/views/UIView.h"

class PenPopup : public UIView {
  public:
    static constexpr int WidthDp = 320;
    // What misses the controls stays here: below lies something to draw on.
    void touchesBegan(const UITouchSet&, UIEvent&) override {}
    void touchesMoved(const UITouchSet&, UIEvent&) override {}
    void touchesEnded(const UITouchSet&, UIEvent&) override {}

  protected:
    static constexpr int MarginDp = 26;
    PenPopup(const CGRect& frame, CGFloat pointerX);
};
