// Shows nothing; "content" can name the character set of the page's requests.
#pragma once

#include "html/view/core/View.h"

class MetaView : public View {
  public:
    explicit MetaView(Element* element);
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override {}
};
