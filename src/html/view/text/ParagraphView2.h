// A block that has a focus among its controls.
#pragma once

#include "html/view/core/BlockView.h"

class ParagraphView2 : public BlockView {
  public:
    explicit ParagraphView2(Element* element);
    /// Gives the focus to a control of this block; without one, to the first that can take it.
    void setControlFocus(View* control);
    void setFocus(bool hasFocus) override;

  private:
    WeakRef<View> focused_;
};
