// A block with all children on one line. Children that fill the rest share it.
#pragma once

#include "html/view/core/BlockView.h"

class HlayoutView : public BlockView {
  public:
    explicit HlayoutView(Element* element);
    void Layout(SizeList& sizes) override;

    struct Need {
        size_t child;
        int least, most;  // pixels; up to all that it would take in a line for itself
    };

  private:
    void makeRoom(SizeList& sizes);
    void shareOut(int room, const std::vector<Need>& among, const std::vector<size_t>& spacers,
                  SizeList& sizes);
};
