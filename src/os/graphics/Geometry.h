// Points, sizes and rectangles of page views, in whole pixels. A rectangle's right and bottom edges count
// as inside it.
#pragma once

#include "os/base/JRef.h"
#include "os/base/Object.h"
#include "platform/base/CGGeometry.h"

/// Sizes that are not numbers of pixels.
constexpr int SizeNotSet = -30000;  // a size of this or less is not set
constexpr int SizeFillRest = -108;  // the view takes what is left of the line

/// A length that a page gives is cut to this when it is read, so that sums of lengths stay numbers.
constexpr int LongestLength = 100'000;
constexpr int limitedLength(double pixels) {
    return pixels > LongestLength    ? LongestLength
           : pixels > -LongestLength ? static_cast<int>(pixels)
                                     : -LongestLength;
}

/// Horizontal and vertical alignment, as drawing calls and styles use them.
enum Alignment {
    AlignLeft = 1,
    AlignCenter = 2,
    AlignRight = 4,
    AlignTop = 8,
    AlignBottom = 16,
    AlignMiddle = 32
};

struct PointExt {
    int x = 0;
    int y = 0;
    PointExt() = default;
    PointExt(int px, int py) : x(px), y(py) {}
    void set(int px, int py) { x = px, y = py; }
    bool operator==(const PointExt&) const = default;
};

class SizeExt : public Object {
  public:
    SizeExt() = default;
    SizeExt(int w, int h) : width(w), height(h) {}
    int width = 0;
    int height = 0;
};

struct RectExt {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    RectExt() = default;
    RectExt(int px, int py, int w, int h) : x(px), y(py), width(w), height(h) {}
    /// Truncated toward zero.
    explicit RectExt(const CGRect& rect) { set(rect); }
    void set(int px, int py, int w, int h) { x = px, y = py, width = w, height = h; }
    void set(const CGRect& rect);
    CGRect GetCGRect() const { return CGRect(x, y, width, height); }
    PointExt getLocation() const { return {x, y}; }
    void setLocation(const PointExt& to) { x = to.x, y = to.y; }
    JRef<SizeExt*> getSize() const { return new SizeExt(width, height); }
    void setSize(const SizeExt& size) { width = size.width, height = size.height; }
    bool contains(int px, int py) const;
    /// Grows by n on every side.
    void zoom(int n);
    /// Becomes the common part of both; all zero when there is none.
    void intersect(const RectExt& a, const RectExt& b);
    RectExt getCenterRect(int w, int h) const;
    bool equals(const RectExt& other) const { return *this == other; }
    bool operator==(const RectExt&) const = default;
};
