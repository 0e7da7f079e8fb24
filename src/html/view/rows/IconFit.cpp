#include "html/view/rows/IconFit.h"

#include <algorithm>

#include "os/image/ImageExt.h"

namespace {
/// One side of a picture, when its other side is scaled to a length.
int scaled(int side, int otherSide, int length) {
    return otherSide > 0 ? limitedLength(double(side) * length / otherSide) : 0;
}
}  // namespace

RectExt IconFit::sized(const ImageExt& picture, int width, int height) {
    const int ownWidth = picture.getWidth(), ownHeight = picture.getHeight();
    if (width <= 0 && height <= 0) return {0, 0, ownWidth, ownHeight};
    return {0, 0, width > 0 ? width : scaled(ownWidth, ownHeight, height),
            height > 0 ? height : scaled(ownHeight, ownWidth, width)};
}

RectExt IconFit::within(const ImageExt& picture, RectExt icon, int width, int height) {
    if (width <= 0 || height <= 0 || icon.width <= 0 || icon.height <= 0) return {};
    if (icon.width > width) icon = sized(picture, width, 0);
    return icon.height > height ? sized(picture, 0, height) : icon;
}
