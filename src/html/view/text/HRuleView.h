// A horizontal line.
#pragma once

#include "html/view/core/View.h"

class HRuleView : public View {
  public:
    explicit HRuleView(Element* element);
    void paint(Graphics* graphics, const RectExt& area) override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
};
