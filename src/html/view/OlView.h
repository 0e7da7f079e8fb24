// Lines with numbers.
#pragma once

#include "html/view/VlayoutView.h"

class OlView : public VlayoutView {
  public:
    explicit OlView(Element* element) : VlayoutView(element) {}
};
