#include "html/view/containers/PageControlScrollView.h"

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

void PageControlScrollView::scrollViewDidEndDecelerating(UIScrollView&) {
    const int width = static_cast<int>(frame().size.width);
    if (width <= 0) return;
    const int page = static_cast<int>(std::floor(contentOffset().x / width));
    setContentOffset({CGFloat(page) * width, contentOffset().y}, true);
    TopLevelContainerView* container = wnd_.get();
    if (container && page != container->getPageViewShowIndex()) container->setPageViewShowIndex(page, true);
}
