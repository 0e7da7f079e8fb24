// A "slidingitem": one of the divs that lie side by side in a sliding container.
#pragma once

#include "html/view/core/DivView.h"

class SlidingItemView : public DivView {
  public:
    explicit SlidingItemView(Element* element) : DivView(element) {}

    /// Swipes belong to the container.
    bool canScroll() const override { return false; }

    /// In its container; -1 outside of one.
    int getIndex() const { return index_; }
    void setIndex(int index) { index_ = index; }
    /// Lays the content out, and answers the height that it takes. The container then sets that of all items.
    int layOutWithin(int width, int height);

  private:
    int index_ = -1;
    int ownHeight_ = 0;
};
