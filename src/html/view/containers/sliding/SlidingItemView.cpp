#include "html/view/containers/sliding/SlidingItemView.h"

int SlidingItemView::layOutWithin(int width, int height) {
    rect.height = ownHeight_;  // what a block answers that has nothing to lay out
    ownHeight_ = setSize(width, height, width, height).height;
    return ownHeight_;
}
