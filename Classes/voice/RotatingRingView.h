// A microphone on a disc, with a ring that turns around it while a recording runs.
#pragma once

#include "Classes/common/Icon.h"

class RotatingRingView : public UIView {
  public:
    static constexpr CGFloat Size = 168;
    RotatingRingView();

    void setIsPlay(bool turns);
    CGSize sizeThatFits(CGSize) const override { return {Size, Size}; }

  private:
    std::shared_ptr<UIView> ring_;
    std::shared_ptr<IconView> microphone_;
};
