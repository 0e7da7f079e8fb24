// A block with all children on one line. Children that fill the rest share it.
#pragma once

#include "html/view/core/BlockView.h"

class HlayoutView : public BlockView {
  public:
    explicit HlayoutView(Element* element);
    void Layout(SizeList& sizes) override;

  private:
    struct Need {
        size_t child;
        int most;  // pixels: all that it would take in a line for itself
        int least = 0, used = 0;
    };
    void makeRoom(SizeList& sizes);
    void setNeeds(std::vector<Need>& filling, std::vector<Need>& others, Whole whole = Whole::Words);
    void shareOut(int room, const std::vector<Need>& among, SizeList& sizes);
};
