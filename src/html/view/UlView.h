// Lines with dots.
#pragma once

#include "html/view/VlayoutView.h"

class UlView : public VlayoutView {
  public:
    explicit UlView(Element* element) : VlayoutView(element) {}
};
