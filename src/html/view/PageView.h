// The root view of a page: places title bar, header, body, side containers, footer and menu bar.
#pragma once

#include "html/view/BlockView.h"

class PageView : public BlockView {
  public:
    explicit PageView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void createSysView() override;
    void drawSubview() override;
    std::shared_ptr<UIView> needSysView() override;
};
