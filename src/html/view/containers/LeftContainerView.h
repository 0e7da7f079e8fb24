// The side panel to the left of the body.
#pragma once

#include "html/view/core/ScrollingContainerView.h"

class LeftContainerView : public ScrollingContainerView {
  public:
    explicit LeftContainerView(Element* element) : ScrollingContainerView(element) {}
};
