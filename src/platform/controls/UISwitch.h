// On or off: a knob on a track. A tap turns it over and reports "value changed".
#pragma once

#include "platform/controls/UIControl.h"

class UISwitch : public UIControl {
  public:
    /// The size is the switch's own, whatever the frame's is.
    explicit UISwitch(const CGRect& frame = {});

    bool isOn() const { return on_; }
    /// Reports nothing.
    void setOn(bool on, bool animated = false);
    void setOnTintColor(const UIColor& color);

    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    std::shared_ptr<UIView> knob_;
    UIColor onColor_;
    bool on_ = false;
};
