// Holds the fixed blocks of a page. It takes no room and has no native view itself.
#pragma once

#include "html/view/core/TopLevelContainerView.h"

class FixsetContainer : public TopLevelContainerView {
  public:
    explicit FixsetContainer(Element* element) : TopLevelContainerView(element) {}

    SizeExt setSize(int pageWidth, int pageHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void createSysView() override;
    using BlockView::createSysView;
    /// Brings the fixed blocks to the front, below an open panel of sub-menus.
    void moveToNewPosition(RectExt to) override;
    void moveToNewPosition(RectExt to, bool redraw) override;
    void resetAllAttrsAndStyle(bool force) override;
};
