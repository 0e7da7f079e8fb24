// A picture that never changes once it is made, shared by all who show it. Sizes are in points; a picture
// made for double density has a scale of 2 and twice as many pixels each way.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/base/CGGeometry.h"
#include "platform/base/NSData.h"

class CGContext;
class UIColor;

/// How the camera was held; pictures are turned upright when they are made.
enum UIImageOrientation {
    UIImageOrientationUp = 0,
    UIImageOrientationDown = 1,
    UIImageOrientationLeft = 2,
    UIImageOrientationRight = 3
};

class UIImage {
  public:
    struct Pixels;  // the platform's picture; see QtGraphics.h
    explicit UIImage(std::unique_ptr<Pixels> pixels);
    ~UIImage();
    UIImage(const UIImage&) = delete;
    UIImage& operator=(const UIImage&) = delete;

    /// A picture of the bundle, or none. "a.png" also finds "a@2x.png", which is drawn at half its size.
    static std::shared_ptr<UIImage> imageNamed(const std::string& name);
    static std::shared_ptr<UIImage> imageWithContentsOfFile(const std::string& path);
    static std::shared_ptr<UIImage> imageWithData(const NSData& data);
    /// From rows of 0xAARRGGBB pixels, not premultiplied.
    static std::shared_ptr<UIImage> imageWithPixels(const uint32_t* argb, int width, int height);
    /// One colour all over.
    static std::shared_ptr<UIImage> imageWithColor(const UIColor& color, CGSize size);

    /// In points.
    CGSize size() const;
    CGFloat scale() const;
    int pixelWidth() const;
    int pixelHeight() const;
    /// One pixel as 0xAARRGGBB; 0 outside the picture.
    uint32_t pixelAt(int x, int y) const;

    void drawInRect(CGContext& context, const CGRect& rect, CGFloat alpha = 1) const;
    /// At its own size.
    void drawAtPoint(CGContext& context, CGPoint point, CGFloat alpha = 1) const;

    /// Drawn to fill the size.
    std::shared_ptr<UIImage> imageByScalingToSize(CGSize size, CGFloat scale = 1) const;
    /// Stretched only between the insets when drawn: its corners keep their size.
    std::shared_ptr<UIImage> resizableImageWithCapInsets(const UIEdgeInsets& insets) const;
    UIEdgeInsets capInsets() const;

    NSData pngData() const;
    /// Quality from 0.0 to 1.0.
    NSData jpegData(CGFloat quality) const;

    const Pixels& pixels() const { return *pixels_; }

  private:
    std::unique_ptr<Pixels> pixels_;
};
