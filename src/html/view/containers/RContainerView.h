// A box with round corners whose "rr" rows are divided by lines.
#pragma once

#include "html/view/core/DivView.h"

class RContainerView : public DivView {
  public:
    explicit RContainerView(Element* element);
    void initCssProperties() override;
    void paint(Graphics* graphics, const RectExt& area) override;
};
