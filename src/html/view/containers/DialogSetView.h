// Holds the dialogs of a page. It takes no room itself.
#pragma once

#include "html/view/core/BlockView.h"

class DialogSetView : public BlockView {
  public:
    explicit DialogSetView(Element* element);
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override {}
    void moveToNewPosition(RectExt) override {}
    int handleEvent(EventObj& event) override;
    using BlockView::createSysView;
    using BlockView::moveToNewPosition;
};
