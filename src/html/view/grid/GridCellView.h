// The native view of a grid's tile. It holds the tip bubble, takes a long touch for a tap, and lets the
// second touch of a double tap pass, so that no page opens twice.
#pragma once

#include "html/view/bars/cells/TipView.h"
#include "html/view/core/native/canvas.h"

class GridCellView : public canvas, public TipHost {
  public:
    explicit GridCellView(View& cell);

    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    CGPoint getTipPostion(CGSize bubble) override;
};
