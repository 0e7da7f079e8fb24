// The native control of a slider view. While a finger moves its thumb a bubble above it shows the value; the
// view hears of the value when the finger lifts.
#pragma once

#include "platform/controls/UISlider.h"

class SliderView;
class UILabel;

class SliderPopover : public UISlider {
  public:
    static constexpr int Height = 29;  // without room for the bubble

    explicit SliderPopover(SliderView& view);
    /// The page's value. While a finger moves the thumb it waits, and counts only if the touch is cancelled.
    void show(double value);

    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  private:
    void updatePopover();
    void fadePopover(CGFloat alpha);

    WeakRef<SliderView> delegate_;
    std::shared_ptr<UILabel> popover_;
    double valueAtTouch_ = 0;
    bool isValueChanging_ = false;
};
