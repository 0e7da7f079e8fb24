// The root view of a page: places title bar, header, body, side containers, footer and menu bar.
#pragma once

#include "html/view/core/BlockView.h"

class canvas;

class PageView : public BlockView {
  public:
    explicit PageView(Element* element);

    /// The width and height of the page. The root element's own size and place describe pop-ups and don't
    /// count here.
    SizeExt setSize(int pageWidth, int pageHeight, int, int) override;
    void setParent(View* newParent) override;
    void createSysView() override;
    using BlockView::createSysView;
    void removeFromSuperView() override;
    void layoutAgain() override;
    /// The page's own native view.
    std::shared_ptr<UIView> needSysView() override;

  private:
    void addDefaultTitle();
    /// Body and side containers, side by side.
    void placeBand(int y, int width, int height);
    std::shared_ptr<canvas> paper_;  // what the page itself paints, under everything else
};
