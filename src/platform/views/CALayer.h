// The surface of a view: border, corners, clip, and animations that change only what is seen, never the
// view. It belongs to its view and lives as long.
#pragma once

#include <memory>
#include <string>

#include "platform/base/CGGeometry.h"
#include "platform/graphics/UIColor.h"

class CAAnimation;
class UIView;

class CALayer {
  public:
    explicit CALayer(UIView& view) : view_(view) {}
    CALayer(const CALayer&) = delete;
    CALayer& operator=(const CALayer&) = delete;

    CGFloat borderWidth() const { return borderWidth_; }
    void setBorderWidth(CGFloat width);
    const UIColor& borderColor() const { return borderColor_; }
    void setBorderColor(const UIColor& color);
    /// Rounds background and border; the content only when the layer is clipped.
    CGFloat cornerRadius() const { return cornerRadius_; }
    void setCornerRadius(CGFloat radius);
    void setMasksToBounds(bool clips);
    void setBackgroundColor(const UIColor& color);

    /// An animation with a key replaces the one that has it. The layer takes a copy's worth of its values:
    /// later changes of the animation don't count.
    void addAnimation(const std::shared_ptr<CAAnimation>& animation, const std::string& key = {});
    void removeAnimationForKey(const std::string& key);
    void removeAllAnimations();

  private:
    void redraw();
    UIView& view_;
    UIColor borderColor_ = UIColor::blackColor();
    CGFloat borderWidth_ = 0;
    CGFloat cornerRadius_ = 0;
};
