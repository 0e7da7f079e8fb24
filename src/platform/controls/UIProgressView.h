// A bar that fills from 0 to 1.
#pragma once

#include "platform/views/UIView.h"

class UIProgressView : public UIView {
  public:
    explicit UIProgressView(const CGRect& frame = {});

    double progress() const { return progress_; }
    void setProgress(double progress);
    void setProgressTintColor(const UIColor& color);
    void setTrackTintColor(const UIColor& color);

    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    UIColor progressColor_, trackColor_;
    double progress_ = 0;
};
