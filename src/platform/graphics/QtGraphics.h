// Between this layer's drawing values and Qt's. Only for sources inside src/platform/.
#pragma once

#include <QColor>
#include <QFont>
#include <QImage>
#include <QPainter>
#include <QTransform>

#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

inline QRectF toQt(const CGRect& r) {
    return {r.origin.x, r.origin.y, r.size.width, r.size.height};
}
/// Upright rectangles then have slanted edges, which need smoothing.
inline bool isTurned(const QTransform& toPixels) {
    return toPixels.type() > QTransform::TxScale;
}
inline QPointF toQt(CGPoint p) {
    return {p.x, p.y};
}
inline CGRect fromQt(const QRectF& r) {
    return {r.x(), r.y(), r.width(), r.height()};
}
inline CGPoint fromQt(const QPointF& p) {
    return {p.x(), p.y()};
}

QColor toQt(const UIColor& color);
/// A plain colour or a repeated picture.
QBrush toQtBrush(const UIColor& color);
/// For editors that draw their own text.
QFont toQt(const UIFont& font);

/// In what pictures are drawn fastest.
inline QImage::Format drawnFormat(const QImage& image) {
    return image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32;
}
/// All of its pixels.
const QImage& toQt(const UIImage& image);
/// Stretched to so many pixels, nine-patch borders at so many pixels a point; kept for the next time. On
/// the screen a photo comes later: until then it is null or of another size.
QImage fittedToQt(const UIImage& image, QSize pixels, double zoom);
/// For one that is turned, cut or seen in part only: as many of its pixels as are seen when the whole is
/// drawn in so many.
QImage detailsToQt(const UIImage& image, QSizeF pixels);
/// None for a null picture.
std::shared_ptr<UIImage> fromQt(const QImage& image, CGFloat scale = 1);
