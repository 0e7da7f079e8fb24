// The side panel to the right of the body.
#pragma once

#include "html/view/core/ScrollingContainerView.h"

class RightContainerView : public ScrollingContainerView {
  public:
    explicit RightContainerView(Element* element) : ScrollingContainerView(element) {}
};
