// The face of the pattern lock: logo, prompt, the grid of circles, and the way out for a forgotten pattern.
#pragma once

#include "platform/views/UIView.h"

class PqPasswordView;
class UIButton;
class UIImageView;
class UILabel;

class PatternPanel : public UIView {
  public:
    PatternPanel();
    void layoutSubviews() override;

    const std::shared_ptr<UIImageView> background;
    const std::shared_ptr<UIImageView> logo;  // takes no room without a picture
    const std::shared_ptr<UILabel> infoLabel;
    const std::shared_ptr<UIButton> clearButton;
    const std::shared_ptr<PqPasswordView> grid;

  private:
    void layoutSideways();
};
