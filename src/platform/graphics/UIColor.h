// A colour as views, layers and texts take it: red, green, blue and alpha from 0 to 1, or a picture that is
// repeated as a pattern. A plain value.
#pragma once

#include <cstdint>
#include <memory>

#include "platform/base/CGGeometry.h"

class UIImage;

class UIColor {
  public:
    /// Fully transparent.
    UIColor() = default;
    UIColor(CGFloat red, CGFloat green, CGFloat blue, CGFloat alpha = 1);

    /// From a packed 0xAARRGGBB value.
    static UIColor colorWithARGB(uint32_t argb);
    static UIColor colorWithWhite(CGFloat white, CGFloat alpha) { return {white, white, white, alpha}; }
    /// Fills with the picture, repeated in both directions from the top-left corner of what is filled.
    static UIColor colorWithPatternImage(const std::shared_ptr<UIImage>& image);

    static UIColor clearColor() { return {}; }
    static UIColor blackColor() { return {0, 0, 0}; }
    static UIColor whiteColor() { return {1, 1, 1}; }
    static UIColor grayColor() { return {0.5, 0.5, 0.5}; }
    static UIColor lightGrayColor() { return {2.0 / 3, 2.0 / 3, 2.0 / 3}; }
    static UIColor redColor() { return {1, 0, 0}; }
    static UIColor blueColor() { return {0, 0, 1}; }

    CGFloat red() const { return red_; }
    CGFloat green() const { return green_; }
    CGFloat blue() const { return blue_; }
    CGFloat alpha() const { return alpha_; }
    /// The pattern's picture, or none for a plain colour.
    const std::shared_ptr<UIImage>& patternImage() const { return pattern_; }
    UIColor colorWithAlphaComponent(CGFloat alpha) const;
    /// Packed as 0xAARRGGBB, each component rounded to its nearest of 256 steps.
    uint32_t argb() const;
    /// Nothing of it would be seen.
    bool isClear() const { return alpha_ <= 0 && !pattern_; }
    bool operator==(const UIColor&) const = default;

  private:
    CGFloat red_ = 0;
    CGFloat green_ = 0;
    CGFloat blue_ = 0;
    CGFloat alpha_ = 0;
    std::shared_ptr<UIImage> pattern_;
};
