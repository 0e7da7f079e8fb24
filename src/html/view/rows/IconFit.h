// How large an icon in a row is.
#pragma once

#include "os/graphics/Geometry.h"

class ImageExt;

namespace IconFit {

/// A side that isn't above 0 follows from the other by the picture's proportions; with neither the picture
/// keeps its size. The rectangle lies at 0,0.
RectExt sized(const ImageExt& picture, int width, int height);
/// Made smaller, if need be, to at most that width and then that height, by the picture's proportions.
RectExt within(const ImageExt& picture, RectExt icon, int width, int height = LongestLength);

}  // namespace IconFit
