#include "platform/controls/UILabel.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/CGContext.h"

UILabel::UILabel(const CGRect& frame) : UIView(frame) {
    setUserInteractionEnabled(false);
}

void UILabel::setText(const std::string& text) {
    if (text == text_) return;
    text_ = text;
    setNeedsDisplay();
}
void UILabel::setFont(const UIFont& font) {
    font_ = font;
    setNeedsDisplay();
}
void UILabel::setTextColor(const UIColor& color) {
    textColor_ = color;
    setNeedsDisplay();
}
void UILabel::setTextAlignment(UITextAlignment alignment) {
    alignment_ = alignment;
    setNeedsDisplay();
}
void UILabel::setNumberOfLines(int lines) {
    numberOfLines_ = lines;
    setNeedsDisplay();
}
void UILabel::setLineBreakMode(UILineBreakMode mode) {
    lineBreakMode_ = mode;
    setNeedsDisplay();
}

CGSize UILabel::sizeThatFits(CGSize available) const {
    if (text_.empty()) return {};
    const CGSize size =
        numberOfLines_ == 1 || available.width <= 0
            ? sizeWithFont(text_, font_)
            : sizeWithFont(text_, font_, {available.width, 1e6}, lineBreakMode_, numberOfLines_);
    return {std::ceil(size.width), std::ceil(size.height)};
}

void UILabel::drawRect(const CGRect&, CGContext& context) {
    if (text_.empty()) return;
    CGRect area = bounds();
    const CGFloat line = font_.lineHeight();
    // The text stands in the middle of its height; what is too high begins at the top.
    const CGFloat height = numberOfLines_ == 1 || area.size.height < 2 * line
                               ? line
                               : sizeWithFont(text_, font_, area.size, lineBreakMode_, numberOfLines_).height;
    const int lines = area.size.height < 2 * line ? 1 : numberOfLines_;
    const CGFloat free = area.size.height - height;
    area.origin.y += lines == 1 ? std::floor(free / 2) : std::max(0.0, std::floor(free / 2));
    area.size.height = std::max(height, line);
    context.setFillColor(textColor_);
    context.drawText(text_, area, font_, lineBreakMode_, alignment_, lines);
}
