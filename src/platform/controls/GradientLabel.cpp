#include "platform/controls/GradientLabel.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

void GradientLabel::setGradient(const std::optional<Gradient>& gradient) {
    gradient_ = gradient;
    setNeedsDisplay();
}

void GradientLabel::setShadow(const UIColor& color, CGSize offset, CGFloat blur) {
    shadowColor_ = color;
    shadowOffset_ = offset;
    shadowBlur_ = blur;
    setNeedsDisplay();
}

void GradientLabel::drawRect(const CGRect&, CGContext& context) {
    if (text().empty() || bounds().isEmpty()) return;
    context.saveGState();
    context.clipToRect(bounds());
    if (!shadowColor_.isClear()) drawShadow(context);
    context.setFillColor(fill());
    context.drawText(text(), CGPoint(), font());
    context.restoreGState();
}

/// Blurred by being made small and stretched again.
void GradientLabel::drawShadow(CGContext& context) const {
    constexpr CGFloat Strength = 0.45;
    const CGSize size = bounds().size;
    CGBitmapContext sharp(size);
    sharp.setFillColor(shadowColor_);
    sharp.drawText(text(), CGPoint(shadowOffset_.width, shadowOffset_.height), font());
    std::shared_ptr<UIImage> shadow = sharp.makeImage();
    if (shadow && shadowBlur_ > 1) {
        shadow = shadow->imageByScalingToSize(
            {std::ceil(size.width / shadowBlur_), std::ceil(size.height / shadowBlur_)});
    }
    if (shadow) context.drawImage(*shadow, bounds(), Strength);
}

UIColor GradientLabel::fill() const {
    if (!gradient_) return textColor();
    const CGSize size = bounds().size;
    const CGFloat width = std::min(size.width, font().widthOfText(text()));
    const CGFloat height = std::min(size.height, font().lineHeight());
    CGBitmapContext colors(size);
    colors.drawLinearGradient(gradient_->from, gradient_->to,
                              {gradient_->start.x * width, gradient_->start.y * height},
                              {gradient_->end.x * width, gradient_->end.y * height});
    return UIColor::colorWithPatternImage(colors.makeImage());
}
