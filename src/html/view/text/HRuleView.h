// A horizontal line.
#pragma once

#include "html/view/core/View.h"

class HRuleView : public View {
  public:
    explicit HRuleView(Element* element);
    int handleEvent(EventObj& event) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
};
