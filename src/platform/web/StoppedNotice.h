// Stands in the place of a web page that has stopped, and offers to load it again.
#pragma once

#include <functional>

#include "platform/views/UIView.h"

class UIButton;
class UILabel;

class StoppedNotice : public UIView {
  public:
    StoppedNotice(const CGRect& frame, std::function<void()> loadAgain);
    void layoutSubviews() override;

  private:
    std::shared_ptr<UILabel> text_;
    std::shared_ptr<UIButton> button_;
};
