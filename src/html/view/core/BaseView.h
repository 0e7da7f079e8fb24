// Shows nothing; "href" becomes the folder for the page's relative paths.
#pragma once

#include "html/view/core/View.h"

class BaseView : public View {
  public:
    explicit BaseView(Element* element);
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override {}
};
