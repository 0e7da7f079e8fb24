#include "platform/graphics/UIColor.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/UIImage.h"

UIColor::UIColor(CGFloat red, CGFloat green, CGFloat blue, CGFloat alpha)
    : red_(std::clamp(red, 0.0, 1.0)),
      green_(std::clamp(green, 0.0, 1.0)),
      blue_(std::clamp(blue, 0.0, 1.0)),
      alpha_(std::clamp(alpha, 0.0, 1.0)) {}

UIColor UIColor::colorWithARGB(uint32_t argb) {
    const auto part = [argb](int shift) { return (argb >> shift & 255) / 255.0; };
    return {part(16), part(8), part(0), part(24)};
}

UIColor UIColor::colorWithPatternImage(const std::shared_ptr<UIImage>& image) {
    UIColor color;
    color.pattern_ = image;
    if (image) color.alpha_ = 1;
    return color;
}

UIColor UIColor::colorWithAlphaComponent(CGFloat alpha) const {
    UIColor color = *this;
    color.alpha_ = std::clamp(alpha, 0.0, 1.0);
    return color;
}

uint32_t UIColor::argb() const {
    const auto part = [](CGFloat value) { return static_cast<uint32_t>(std::lround(value * 255)); };
    return part(alpha_) << 24 | part(red_) << 16 | part(green_) << 8 | part(blue_);
}
