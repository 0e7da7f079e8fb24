// What the user sees while scanning: the camera's picture, a frame with a line that runs up and down in it, a
// hint, and on a phone the switch of the torch.
#pragma once

#include "platform/views/UIView.h"

class ActionButton;
class NSTimer;
class UIImageView;
class UILabel;

class ScanFinder : public UIView {
  public:
    ScanFinder();

    void setPicture(const std::shared_ptr<UIImage>& picture);
    /// Where the middle of the frame lies in such a picture, in fractions of its size.
    CGPoint aimIn(const UIImage& picture) const;
    ActionButton& torchButton() const { return *torch_; }
    void showTorch(bool isOn);

    void layoutSubviews() override;

  private:
    /// The line runs while the finder is on the screen.
    void didMoveToWindow() override;
    void animation1();
    void placeLine();

    std::shared_ptr<UIImageView> picture_, scanCropIv_, movelineIv_;
    std::shared_ptr<UIView> shade_;
    std::shared_ptr<UILabel> tipLabel_;
    std::shared_ptr<ActionButton> torch_;
    std::shared_ptr<NSTimer> timer_;
    int step_ = 0;  // of the line, from the frame's top
    bool movesUp_ = false;
};
