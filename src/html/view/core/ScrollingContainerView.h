// What body and side containers have in common: they scroll, and their picture stays in place meanwhile.
#pragma once

#include "html/view/core/TopLevelContainerView.h"

class ScrollingContainerView : public TopLevelContainerView {
  public:
    explicit ScrollingContainerView(Element* element) : TopLevelContainerView(element) {}

    void createSysView() override;
    using BlockView::createSysView;
    using BlockView::moveToNewPosition;
    void moveToNewPosition(RectExt to) override;
    void paint(Graphics* graphics, const RectExt& area) override;
};
