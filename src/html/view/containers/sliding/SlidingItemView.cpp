#include "html/view/containers/sliding/SlidingItemView.h"

#include "platform/scroll/UIScrollView.h"

int SlidingItemView::layOutWithin(int width, int height) {
    rect.height = ownHeight_;  // what a block answers that has nothing to lay out
    ownHeight_ = setSize(width, height, width, SizeNotSet).height;
    return ownHeight_;
}

void SlidingItemView::createSysView() {
    DivView::createSysView();
    // Swipes belong to the container.
    if (auto* scroll = dynamic_cast<UIScrollView*>(sysView.get())) scroll->setScrollEnabled(false);
}
