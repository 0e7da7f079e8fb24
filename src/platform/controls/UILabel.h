// Text that only shows: one line or several, cut or wrapped.
#pragma once

#include <string>

#include "platform/graphics/UIFont.h"
#include "platform/views/UIView.h"

class UILabel : public UIView {
  public:
    explicit UILabel(const CGRect& frame = {});

    const std::string& text() const { return text_; }
    virtual void setText(const std::string& text);
    const UIFont& font() const { return font_; }
    virtual void setFont(const UIFont& font);
    /// May be a pattern.
    const UIColor& textColor() const { return textColor_; }
    virtual void setTextColor(const UIColor& color);
    UITextAlignment textAlignment() const { return alignment_; }
    void setTextAlignment(UITextAlignment alignment);
    /// 0 is any number; 1 at first.
    int numberOfLines() const { return numberOfLines_; }
    void setNumberOfLines(int lines);
    UILineBreakMode lineBreakMode() const { return lineBreakMode_; }
    void setLineBreakMode(UILineBreakMode mode);

    CGSize sizeThatFits(CGSize available) const override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    std::string text_;
    UIFont font_;
    UIColor textColor_ = UIColor::blackColor();
    int numberOfLines_ = 1;
    UITextAlignment alignment_ = UITextAlignmentLeft;
    UILineBreakMode lineBreakMode_ = UILineBreakModeTailTruncation;
};
