// A button whose background changes while it is pressed.
#pragma once

#include "platform/controls/UIButton.h"

class tintColorButton : public UIButton {
  public:
    using UIButton::UIButton;
    void setTintBackground(const UIColor& normal);
    void setTintTintColor(const UIColor& pressed);

  protected:
    void stateChanged() override;

  private:
    UIColor normal_, pressed_;
};
