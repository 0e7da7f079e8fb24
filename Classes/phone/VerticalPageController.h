// A narrow column of dots that tells which of the home screen's cards is in view.
#pragma once

#include "platform/views/UIView.h"

class VerticalPageController : public UIView {
  public:
    explicit VerticalPageController(const CGRect& frame);

    void setPageNumber(int pages);
    void UpdatePageViewWithIndex(int index);
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    int pageNumber_ = 0;
    int currentIndex_ = 0;
};
