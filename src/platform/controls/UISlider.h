// A value set by dragging a thumb along a track.
#pragma once

#include "platform/controls/UIControl.h"

class UISlider : public UIControl {
  public:
    explicit UISlider(const CGRect& frame = {});

    double value() const { return value_; }
    /// Kept within the bounds. Reports nothing: only the user's changes do.
    void setValue(double value);
    void setMinimumValue(double value);
    void setMaximumValue(double value);
    /// In the normal or the highlighted state.
    void setThumbImage(const std::shared_ptr<UIImage>& image, unsigned state = UIControlStateNormal);
    /// The track on both sides of the thumb.
    void setMinimumTrackImage(const std::shared_ptr<UIImage>& image);
    void setMaximumTrackImage(const std::shared_ptr<UIImage>& image);
    /// Where the thumb stands, in the slider's coordinates.
    CGRect thumbRect() const;

    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    bool holdsDrag() const override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    std::shared_ptr<UIImage> thumb() const;
    std::shared_ptr<UIImage> thumbNormal_, thumbPressed_, trackBefore_, trackAfter_;
    double value_ = 0, minimum_ = 0, maximum_ = 1;
    /// What a finger does, as its first steps tell. One that goes up or down is left to what scrolls around.
    enum class Stroke { Unclear, Along, Across };
    Stroke stroke_ = Stroke::Unclear;
    CGPoint start_;     // where the finger came down
    CGFloat grip_ = 0;  // from the thumb's middle to the finger
};
