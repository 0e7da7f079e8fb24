#include "platform/graphics/ThinLines.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double Thick = 2;  // points: a pixel at the smallest zoom

/// What is thinner than a point is the slice of something larger, such as a bar that has barely begun.
bool isThin(double points) {
    return points >= 1 && points < Thick;
}

double wholePixels(double pixels) {
    constexpr double Slack = 0.01;  // of the way through the transformation
    return std::max(1.0, std::floor(pixels + Slack));
}

/// Halves go the same way wherever the picture begins that is painted into.
double nearest(double pixels) {
    return std::floor(pixels + 0.5);
}

/// The pixels from..to of something so many points thick.
void hold(double points, double& from, double& to) {
    if (!isThin(points)) return;
    const double taken = nearest(to) - nearest(from), even = wholePixels(to - from);
    if (taken == even) return;
    from = taken > 0 ? nearest(from) : std::floor(from);
    to = from + even;
}

}  // namespace

double thinWidth(double width, const QPainter& painter) {
    const QTransform toPixels = painter.combinedTransform();
    const double scale = std::hypot(toPixels.m11(), toPixels.m12());
    return isThin(width) && scale > 0 ? wholePixels(width * scale) / scale : width;
}

QRectF thinLine(const QRectF& rect, const QPainter& painter) {
    if (rect.isEmpty() || (rect.width() >= Thick && rect.height() >= Thick)) return rect;
    const QTransform toPixels = painter.combinedTransform();
    if (toPixels.type() > QTransform::TxScale || !toPixels.isInvertible()) return rect;

    const QRectF pixels = toPixels.mapRect(rect);
    double left = pixels.left(), right = pixels.right(), top = pixels.top(), bottom = pixels.bottom();
    hold(rect.width(), left, right);
    hold(rect.height(), top, bottom);
    const QRectF held(QPointF(left, top), QPointF(right, bottom));
    return held == pixels ? rect : toPixels.inverted().mapRect(held);
}
