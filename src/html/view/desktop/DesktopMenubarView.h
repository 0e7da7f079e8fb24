// The bar at the launcher's foot, with room for five entries. One with entries below it opens a panel.
#pragma once

#include "html/view/desktop/DesktopEntriesView.h"

class DesktopMenubarView : public DesktopEntriesView {
  public:
    static constexpr CGFloat Height = 60;
    using DesktopEntriesView::DesktopEntriesView;
    ~DesktopMenubarView() override { closePanel(); }

    void drawRect(const CGRect& dirty, CGContext& context) override;
    // The panel lies in the window, and would outstay a turn of the device or another page.
    void layoutSubviews() override { closePanel(); }
    void didMoveToWindow() override { closePanel(); }

  private:
    CGRect entryRect(int index) const override;
    void choose(int index) override;
    void closePanel();

    std::weak_ptr<UIView> panel_;
};
