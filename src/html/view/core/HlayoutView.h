// A block with all children on one line. Children that fill the rest share it.
#pragma once

#include "html/view/core/BlockView.h"

class HlayoutView : public BlockView {
  public:
    explicit HlayoutView(Element* element);
    void Layout(SizeList& sizes) override;

  private:
    void makeRoom(SizeList& sizes);
    bool isEnough(int share, const SizeList& sizes);
};
