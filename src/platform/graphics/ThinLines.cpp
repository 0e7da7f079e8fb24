#include "platform/graphics/ThinLines.h"

#include <cmath>

QRectF keptInSight(const QRectF& rect, const QPainter& painter) {
    constexpr double Thick = 2;  // points: a pixel at the smallest zoom
    if (rect.isEmpty() || (rect.width() >= Thick && rect.height() >= Thick)) return rect;
    const QTransform toPixels = painter.combinedTransform();
    if (toPixels.type() > QTransform::TxScale || !toPixels.isInvertible()) return rect;

    QRectF pixels = toPixels.mapRect(rect);
    // What is thinner than a point is the slice of something larger, such as a bar that has barely begun.
    const bool losesWidth = rect.width() >= 1 && qRound(pixels.left()) == qRound(pixels.right());
    const bool losesHeight = rect.height() >= 1 && qRound(pixels.top()) == qRound(pixels.bottom());
    if (!losesWidth && !losesHeight) return rect;
    if (losesWidth) pixels = {std::floor(pixels.left()), pixels.top(), 1, pixels.height()};
    if (losesHeight) pixels = {pixels.left(), std::floor(pixels.top()), pixels.width(), 1};
    return toPixels.inverted().mapRect(pixels);
}
