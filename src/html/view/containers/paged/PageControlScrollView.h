// Turns page by page through the "page" elements of a container, and tells it which one has come to rest.
#pragma once

#include "platform/scroll/UIScrollView.h"

class TopLevelContainerView;

class PageControlScrollView : public UIScrollView, public UIScrollViewDelegate {
  public:
    PageControlScrollView(const CGRect& frame, TopLevelContainerView& owner);

    /// A run that this ends doesn't count as having come to rest.
    void jumpTo(CGFloat x);

  private:
    void scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) override;
    void scrollViewDidEndDecelerating(UIScrollView&) override;
    WeakRef<TopLevelContainerView> wnd_;
};
