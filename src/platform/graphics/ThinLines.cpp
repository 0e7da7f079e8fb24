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

/// Where the lines at both ends of from..to begin and end, on whole pixels. A thick one reaches as far as
/// what lies beside it does, a thin one is as thick as all others.
std::array<double, 4> edgesAlong(double from, double to, double first, double last, double scale,
                                 double offset) {
    const auto end = [scale](double place, double points) {
        if (points == 0 || std::abs(points) >= Thick) return nearest(place + points * scale);
        return nearest(place) + std::copysign(wholePixels(std::abs(points) * scale), points);
    };
    from = from * scale + offset;
    to = to * scale + offset;
    std::array edges{nearest(from), end(from, first), end(to, -last), nearest(to)};
    if (first < 0) edges = {edges[1], edges[0], edges[3], edges[2]};
    for (double& edge : edges) edge = (edge - offset) / scale;
    return edges;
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

std::array<QRectF, 4> edgeLines(const QRectF& rect, const QMarginsF& widths, const QPainter& painter) {
    QTransform toPixels = painter.combinedTransform();
    if (toPixels.type() > QTransform::TxScale || toPixels.m11() <= 0 || toPixels.m22() <= 0) toPixels.reset();
    const auto x =
        edgesAlong(rect.left(), rect.right(), widths.left(), widths.right(), toPixels.m11(), toPixels.dx());
    const auto y =
        edgesAlong(rect.top(), rect.bottom(), widths.top(), widths.bottom(), toPixels.m22(), toPixels.dy());
    return {QRectF(x[0], y[0], x[3] - x[0], y[1] - y[0]), QRectF(x[0], y[1], x[1] - x[0], y[2] - y[1]),
            QRectF(x[0], y[2], x[3] - x[0], y[3] - y[2]), QRectF(x[2], y[1], x[3] - x[2], y[2] - y[1])};
}
