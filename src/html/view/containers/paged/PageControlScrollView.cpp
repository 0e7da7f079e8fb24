#include "html/view/containers/paged/PageControlScrollView.h"

#include <cmath>

#include "html/view/core/TopLevelContainerView.h"

PageControlScrollView::PageControlScrollView(const CGRect& frame, TopLevelContainerView& owner)
    : UIScrollView(frame), wnd_(&owner) {
    setDelegate(this);
    setPagingEnabled(true);
    setAlwaysBounceVertical(false);
    setShowsHorizontalScrollIndicator(false);
    setShowsVerticalScrollIndicator(false);
    setBackgroundColor(UIColor::clearColor());
}

void PageControlScrollView::jumpTo(CGFloat x) {
    setDelegate(nullptr);
    setContentOffset({x, 0});
    setDelegate(this);
}

void PageControlScrollView::scrollViewDidEndDragging(UIScrollView& scroll, bool willDecelerate) {
    if (!willDecelerate) scrollViewDidEndDecelerating(scroll);
}

void PageControlScrollView::scrollViewDidEndDecelerating(UIScrollView&) {
    // A run that a finger has stopped between two pages goes on when that lifts.
    const CGFloat width = frame().size.width, x = contentOffset().x;
    if (width <= 0 || std::abs(std::remainder(x, width)) >= 1) return;
    if (wnd_) wnd_->onTurnedTo(static_cast<int>(std::lround(x / width)));
}
