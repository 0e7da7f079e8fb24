// Takes no room and draws nothing.
#pragma once

#include "html/view/core/View.h"

class PosfixView : public View {
  public:
    explicit PosfixView(Element* element);
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override {}
};
