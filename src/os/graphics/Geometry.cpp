#include "os/graphics/Geometry.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace {
int wholePixels(CGFloat value) {
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp<CGFloat>(value, INT_MIN, INT_MAX));
}
}  // namespace

void RectExt::set(const CGRect& rect) {
    set(wholePixels(rect.origin.x), wholePixels(rect.origin.y), wholePixels(rect.size.width),
        wholePixels(rect.size.height));
}

bool RectExt::contains(int px, int py) const {
    return x <= px && y <= py && int64_t(px) - x <= width && int64_t(py) - y <= height;
}

void RectExt::zoom(int n) {
    set(x - n, y - n, width + 2 * n, height + 2 * n);
}

void RectExt::intersect(const RectExt& a, const RectExt& b) {
    const int left = std::max(a.x, b.x), right = std::min(a.x + a.width, b.x + b.width);
    const int top = std::max(a.y, b.y), bottom = std::min(a.y + a.height, b.y + b.height);
    if (left >= right || top >= bottom) {
        set(0, 0, 0, 0);
    } else {
        set(left, top, right - left, bottom - top);
    }
}

RectExt RectExt::getCenterRect(int w, int h) const {
    return {x + (width - w) / 2, y + (height - h) / 2, w, h};
}
