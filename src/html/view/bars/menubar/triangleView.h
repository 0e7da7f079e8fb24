// The small triangle that points from a panel to what has opened it, in the middle of the view's width.
#pragma once

#include "platform/views/UIView.h"

class triangleView : public UIView {
  public:
    explicit triangleView(const CGRect& frame = {});

    /// True, as at first: the flat side is up and the point down.
    void isTrangleUp(bool isFlatSideUp);
    /// 0xAARRGGBB; black at first.
    void setTransColor(unsigned color);
    /// From 0 to 1.
    void setAlpahValue(CGFloat opacity);

    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    unsigned color_ = 0xFF000000;
    bool isUpTrangle_ = true;
    CGFloat opacity_ = 1;
};
