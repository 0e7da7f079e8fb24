// The bar above the body. It stays still while the body scrolls.
#pragma once

#include "html/view/core/TopLevelContainerView.h"

class HeaderView : public TopLevelContainerView {
  public:
    explicit HeaderView(Element* element) : TopLevelContainerView(element) {}
};
