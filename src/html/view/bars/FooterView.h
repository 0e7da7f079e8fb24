// The bar below the body. It stays still while the body scrolls.
#pragma once

#include "html/view/core/TopLevelContainerView.h"

class FooterView : public TopLevelContainerView {
  public:
    explicit FooterView(Element* element) : TopLevelContainerView(element) {}
};
