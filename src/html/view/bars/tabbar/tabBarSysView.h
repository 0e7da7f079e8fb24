// The native view of a tab bar: a strip of tabs that scrolls sideways when they don't fit, comes to rest on
// whole tabs and keeps the current one near its middle.
#pragma once

#include "html/view/bars/cells/CellGroup.h"
#include "html/view/bars/tabbar/TabBarLook.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"

class TabBarView;

class tabBarSysView : public CellGroup, public UIScrollViewDelegate {
  public:
    tabBarSysView(const CGRect& frame, TabBarView& owner);

    UIScrollView& strip() const { return *scrollView_; }

  private:
    void createTrapeziaBar(TabBarView& owner);
    void createRectziaBar(TabBarView& owner);
    void createSlideziaBar(TabBarView& owner);
    /// One for each tab, the first with that frame and each next one a step further.
    void createCells(TabBarView& owner, CGRect frame, CGFloat step);
    std::shared_ptr<UIView> addLine(const CGRect& frame, unsigned color);
    void setShowPrompt();

    void standsOut(BarCell* cell, CellState state) override;
    void selectIndexChanged() override { doCenterCell(); }
    void chosen(int index) override;
    void setLineIndex(const CGRect& tab);
    void setSlideIndex(const CGRect& tab);

    void scrollTo(CGFloat x);
    void doCenterCell();
    void snapSoon();
    /// After a drag: to where the strip's edge that it moved towards meets a tab's edge.
    void calcCurrentPos();
    void calcLeftRightArrowShowStatus();
    void scrollViewDidScroll(UIScrollView&) override { calcLeftRightArrowShowStatus(); }
    void scrollViewWillBeginDragging(UIScrollView&) override;
    void scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) override;
    void scrollViewDidEndDecelerating(UIScrollView&) override;

    WeakRef<TabBarView> owner_;
    TabBarLook look_;
    std::shared_ptr<UIScrollView> scrollView_;
    std::shared_ptr<UIView> leftLine_;  // under the tabs before the current trapezium tab
    std::shared_ptr<UIView> rightLine_;
    std::shared_ptr<UIView> slideImage_;
    std::shared_ptr<UIImageView> leftArrow_;
    std::shared_ptr<UIImageView> rightArrow_;
    BarCell* markedCell_ = nullptr;  // where the lines or the sliding marker are
    CGFloat startX_ = 0;             // the strip's offset before the user moved it
    RunLoop::CallId snapCall_ = 0;
};
