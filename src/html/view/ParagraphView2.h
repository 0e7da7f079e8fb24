// A block whose focus goes to its first control that can take it.
#pragma once

#include "html/view/BlockView.h"

class ParagraphView2 : public BlockView {
  public:
    explicit ParagraphView2(Element* element);
    void setFocus(bool hasFocus) override;
};
