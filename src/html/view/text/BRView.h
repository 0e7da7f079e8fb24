// Ends the line; alone on a line it is one text line high.
#pragma once

#include "html/view/core/View.h"

class BRView : public View {
  public:
    explicit BRView(Element* element);
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override {}
};
