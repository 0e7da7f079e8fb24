// Small sums that the layouts of all charts need.
#pragma once

#include <algorithm>

#include "os/graphics/Geometry.h"
#include "os/utils/Sizes.h"

inline int rightOf(const RectExt& rect) {
    return rect.x + rect.width;
}
inline int bottomOf(const RectExt& rect) {
    return rect.y + rect.height;
}

/// A place moved on by some steps. Data has no end, but places have one, so that sums of them stay numbers.
inline int advanced(int place, int step, size_t times = 1) {
    constexpr double Farthest = 1 << 27;
    return int(std::min(place + double(step) * double(times), Farthest));
}
