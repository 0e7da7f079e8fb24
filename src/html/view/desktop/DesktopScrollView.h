// The launcher's pages, one card on each. Above them the logos of the app before, this one and the next move
// along at a third of the speed; a tap on one of them goes to its page.
#pragma once

#include <vector>

#include "os/global/ServiceInfo.h"
#include "platform/scroll/UIScrollView.h"

class DesktopAppTabView;
class DesktopView;
class UIPageControl;

class DesktopScrollView : public UIScrollView, public UIScrollViewDelegate {
  public:
    explicit DesktopScrollView(WeakRef<DesktopView> desktop);

    /// Replaces all cards and logos, and stays on its page as far as there is one.
    void setAppList(const std::vector<JRef<ServiceInfo*>>& apps);

    void layoutSubviews() override;
    void scrollViewDidScroll(UIScrollView&) override { followOffset(); }
    void scrollViewDidEndDecelerating(UIScrollView&) override { setCurrentPage(); }
    void scrollViewDidEndScrollingAnimation(UIScrollView&) override { setCurrentPage(); }

  private:
    void processSubview();
    void followOffset();
    void setCurrentPage();

    WeakRef<DesktopView> desktopView_;
    std::vector<std::shared_ptr<UIView>> cards_;
    std::vector<std::shared_ptr<DesktopAppTabView>> tabViews_;
    std::shared_ptr<UIView> carousel_;  // holds the logos, so that one move takes all along
    std::shared_ptr<UIPageControl> pageControl_;
    CGSize placedFor_;
};
