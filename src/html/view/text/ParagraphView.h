// A block as wide as its parent.
#pragma once

#include "html/view/core/BlockView.h"

class ParagraphView : public BlockView {
  public:
    explicit ParagraphView(Element* element);
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
};
