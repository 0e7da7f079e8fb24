// A block with each child on a line of its own.
#pragma once

#include "html/view/core/BlockView.h"

class VlayoutView : public BlockView {
  public:
    explicit VlayoutView(Element* element);
    void Layout(SizeList& sizes) override;
};
