// A caption line over a block; a tap on the caption shows or hides the block.
#pragma once

#include "html/view/BlockView.h"

class CollapseView : public BlockView {
  public:
    explicit CollapseView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int handlePenUpEvent(PenUpEvent& event) override;

    JRef<String*> caption;
    bool isExpanded = true;
};
