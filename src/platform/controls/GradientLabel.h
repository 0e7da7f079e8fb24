// One line of text from its top left corner, filled with its text colour or with a gradient, over a shadow
// that can be blurred.
#pragma once

#include <optional>

#include "platform/controls/UILabel.h"

class GradientLabel : public UILabel {
  public:
    struct Gradient {
        UIColor from;
        UIColor to;
        CGPoint start;  // (0, 0) is the text's top left corner, (1, 1) its bottom right one
        CGPoint end;
    };

    using UILabel::UILabel;

    /// None: the text colour counts.
    void setGradient(const std::optional<Gradient>& gradient);
    /// The blur is a radius in points.
    void setShadow(const UIColor& color, CGSize offset, CGFloat blur);

    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    void drawShadow(CGContext& context) const;
    UIColor fill() const;

    std::optional<Gradient> gradient_;
    UIColor shadowColor_;
    CGSize shadowOffset_;
    CGFloat shadowBlur_ = 0;
};
