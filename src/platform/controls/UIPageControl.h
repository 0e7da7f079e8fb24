// A row of dots that tells which of several pages shows. A tap left or right of the current dot goes one page
// that way and reports "value changed".
#pragma once

#include "platform/controls/UIControl.h"

class UIPageControl : public UIControl {
  public:
    explicit UIPageControl(const CGRect& frame = {});

    void setNumberOfPages(int pages);
    int currentPage() const { return current_; }
    /// Held to the pages that there are. Reports nothing.
    void setCurrentPage(int page);
    void setPageIndicatorTintColor(const UIColor& color);
    void setCurrentPageIndicatorTintColor(const UIColor& color);
    CGSize sizeForNumberOfPages(int pages) const;

    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    CGRect dot(int page) const;

    UIColor color_, currentColor_;
    int pages_ = 0;
    int current_ = 0;
};
