// The surface of a view: border, corners, clip, and animations that change only what is seen, never the
// view. It belongs to its view and lives as long.
#pragma once

#include <memory>
#include <string>

#include "platform/base/CGGeometry.h"
#include "platform/graphics/UIColor.h"

class CAAnimation;
class CGContext;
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
    bool masksToBounds() const;
    void setMasksToBounds(bool clips);
    const UIColor& backgroundColor() const;
    void setBackgroundColor(const UIColor& color);
    CGRect bounds() const;
    CGRect frame() const;

    /// Draws the view with all inside into a context, the view's top left corner at its origin.
    void renderInContext(CGContext& context);

    /// An animation with a key replaces the one that has it. The layer takes a copy's worth of its values:
    /// later changes of the animation don't count.
    void addAnimation(const std::shared_ptr<CAAnimation>& animation, const std::string& key = {});
    std::shared_ptr<CAAnimation> animationForKey(const std::string& key) const;
    void removeAnimationForKey(const std::string& key);
    void removeAllAnimations();

  private:
    void redraw();
    UIView& view_;
    UIColor borderColor_ = UIColor::blackColor();
    CGFloat borderWidth_ = 0;
    CGFloat cornerRadius_ = 0;
};
