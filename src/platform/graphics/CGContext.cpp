#include "platform/graphics/CGContext.h"

#include <QApplication>
#include <QLinearGradient>
#include <QPainter>
#include <QPainterPath>
#include <cmath>
#include <numbers>
#include <vector>

#include "platform/graphics/FontFace.h"
#include "platform/graphics/PaintedTexts.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/graphics/TextLines.h"
#include "platform/graphics/TextPictures.h"
#include "platform/graphics/ThinLines.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/QtLoopHost.h"

namespace {

QPainterPath toQt(const CGPath& path) {
    constexpr double degrees = 180 / std::numbers::pi;
    QPainterPath result;
    for (const CGPath::Step& step : path.steps()) {
        const QRectF frame = toQt(step.frame);
        switch (step.kind) {
            case CGPath::Step::Move:
                result.moveTo(frame.topLeft());
                break;
            case CGPath::Step::Line:
                result.lineTo(frame.topLeft());
                break;
            case CGPath::Step::Ellipse:
                result.addEllipse(frame);
                break;
            case CGPath::Step::Close:
                result.closeSubpath();
                break;
            case CGPath::Step::Arc:  // Qt's angles grow the other way
                if (result.elementCount() == 0) result.arcMoveTo(frame, -step.startAngle * degrees);
                result.arcTo(frame, -step.startAngle * degrees, -step.sweep * degrees);
                break;
        }
    }
    return result;
}

/// The whole pixels that are taken by something on the device: the nearest ones.
QRect pixelsOf(const QRectF& place, double ratio) {
    return {QPoint(qRound(place.left() * ratio), qRound(place.top() * ratio)),
            QPoint(qRound(place.right() * ratio) - 1, qRound(place.bottom() * ratio) - 1)};
}

}  // namespace

struct CGContext::State {
    struct Values {
        UIColor fill = UIColor::blackColor();
        UIColor stroke = UIColor::blackColor();
        CGFloat lineWidth = 1;
        CGLineCap cap = CGLineCapButt;
        CGLineJoin join = CGLineJoinMiter;
        CGFloat dashOn = 0;
        CGFloat dashOff = 0;
        QRectF clip;  // on the device
        // An outline on the device that isn't the painter's clip yet: that one would have rough edges, and
        // most callers only fill it.
        std::shared_ptr<const QPainterPath> roundClip;
        bool smooth = false;
    };
    Values now;
    std::vector<Values> saved;

    QPen pen() const {
        static const Qt::PenCapStyle caps[] = {Qt::FlatCap, Qt::RoundCap, Qt::SquareCap};
        static const Qt::PenJoinStyle joins[] = {Qt::MiterJoin, Qt::RoundJoin, Qt::BevelJoin};
        QPen pen(toQtBrush(now.stroke), now.lineWidth, Qt::SolidLine, caps[now.cap], joins[now.join]);
        if (now.dashOn > 0) {  // Qt counts dashes in line widths
            const CGFloat unit = std::max(now.lineWidth, 0.01);
            pen.setDashPattern({now.dashOn / unit, now.dashOff / unit});
        }
        return pen;
    }
};

CGContext::CGContext(QPainter& painter, CGSize size) : CGContext(size) {
    begin(painter);
}
CGContext::CGContext(CGSize size) : size_(size), state_(std::make_unique<State>()) {}
CGContext::~CGContext() = default;

void CGContext::begin(QPainter& painter) {
    painter_ = &painter;
    painter.setRenderHints(QPainter::SmoothPixmapTransform | QPainter::TextAntialiasing);
    painter.setRenderHint(QPainter::Antialiasing, false);
    setSmooth(false);
    QRectF clip(0, 0, size_.width, size_.height);
    if (painter.hasClipping()) clip = clip.intersected(painter.clipBoundingRect());
    state_->now.clip = painter.transform().mapRect(clip);
}

/// Shapes with slanted or round edges are smoothed; upright rectangles lie on whole pixels and stay sharp.
void CGContext::setSmooth(bool on) {
    on = on || isTurned(painter_->worldTransform());
    if (state_->now.smooth == on) return;
    state_->now.smooth = on;
    painter_->setRenderHint(QPainter::Antialiasing, on);
}

void CGContext::saveGState() {
    painter_->save();
    state_->saved.push_back(state_->now);
}

bool CGContext::restoreGState() {
    if (state_->saved.empty()) return false;
    painter_->restore();
    state_->now = std::move(state_->saved.back());
    state_->saved.pop_back();
    return true;
}

void CGContext::clipToRect(const CGRect& rect) {
    // An empty rectangle would switch Qt's clip off.
    painter_->setClipRect(rect.isEmpty() ? QRectF(-1e6, -1e6, 0.01, 0.01) : toQt(rect), Qt::IntersectClip);
    state_->now.clip =
        rect.isEmpty() ? QRectF() : state_->now.clip.intersected(painter_->transform().mapRect(toQt(rect)));
}

void CGContext::clipToPath(const CGPath& path) {
    applyRoundClip();
    const QPainterPath outline = toQt(path);
    clipToRect(fromQt(outline.boundingRect()));
    state_->now.roundClip = std::make_shared<QPainterPath>(painter_->transform().map(outline));
}

void CGContext::applyRoundClip() {
    const auto outline = std::move(state_->now.roundClip);
    state_->now.roundClip = nullptr;
    if (!outline) return;
    const QTransform transform = painter_->transform();
    painter_->resetTransform();
    painter_->setClipPath(*outline, Qt::IntersectClip);
    painter_->setTransform(transform);
}

/// Paints what a round clip leaves of a rectangle, smooth where it is round; false when there is none.
bool CGContext::fillRoundClip(const CGRect& rect, const QBrush& brush) {
    if (!state_->now.roundClip) return false;
    const QTransform transform = painter_->transform();
    const QRectF place = transform.mapRect(thinLine(toQt(rect), *painter_));
    const bool isPart = !place.contains(state_->now.clip);
    if (isPart && isTurned(transform)) {
        applyRoundClip();
        return false;
    }
    const double ratio = painter_->device()->devicePixelRatioF();
    const QRect pixels = pixelsOf(place, ratio);
    if (pixels.isEmpty()) return true;
    setSmooth(true);
    QBrush placed = brush;
    placed.setTransform(brush.transform() * transform);
    painter_->save();
    painter_->resetTransform();
    if (isPart)
        painter_->setClipRect({QPointF(pixels.topLeft()) / ratio, QSizeF(pixels.size()) / ratio},
                              Qt::IntersectClip);
    painter_->fillPath(*state_->now.roundClip, placed);
    painter_->restore();
    return true;
}

QPainter& CGContext::painter() {
    applyRoundClip();
    return *painter_;
}

CGRect CGContext::clipBoundingBox() const {
    const QRectF& clip = state_->now.clip;
    if (clip.isEmpty()) return {};
    const QTransform& transform = painter_->transform();
    if (transform.type() <= QTransform::TxTranslate)
        return fromQt(clip.translated(-transform.dx(), -transform.dy()));
    return fromQt(transform.inverted().mapRect(clip));
}

void CGContext::translate(CGFloat dx, CGFloat dy) {
    painter_->translate(dx, dy);
}
void CGContext::scale(CGFloat sx, CGFloat sy) {
    painter_->scale(sx, sy);
}
void CGContext::rotate(CGFloat angle) {
    painter_->rotate(angle * 180 / std::numbers::pi);
}

void CGContext::setFillColor(const UIColor& color) {
    state_->now.fill = color;
}
void CGContext::setStrokeColor(const UIColor& color) {
    state_->now.stroke = color;
}
void CGContext::setAlpha(CGFloat alpha) {
    painter_->setOpacity(painter_->opacity() * alpha);
}
void CGContext::setLineWidth(CGFloat width) {
    state_->now.lineWidth = width;
}
void CGContext::setLineCap(CGLineCap cap) {
    state_->now.cap = cap;
}
void CGContext::setLineJoin(CGLineJoin join) {
    state_->now.join = join;
}
void CGContext::setLineDash(CGFloat on, CGFloat off) {
    state_->now.dashOn = on, state_->now.dashOff = off;
}

void CGContext::fillRect(const CGRect& rect) {
    const UIColor& color = state_->now.fill;
    if (rect.isEmpty() || color.isClear()) return;
    if (state_->now.roundClip && fillRoundClip(rect, toQtBrush(color))) return;
    setSmooth(false);
    if (color.alpha() >= 1 && !color.patternImage()) PaintedTexts::cover(*painter_, toQt(rect));
    if (!color.patternImage()) return painter_->fillRect(thinLine(toQt(rect), *painter_), toQt(color));
    painter_->setBrushOrigin(toQt(rect.origin));
    painter_->fillRect(toQt(rect), toQtBrush(color));
}

void CGContext::placeFrame(CGRect& outer, CGRect& inner) const {
    const QTransform toPixels = painter_->combinedTransform();
    if (isTurned(toPixels) || !toPixels.isInvertible()) return;
    const auto pixels = [&](CGFloat line) {
        return line > 0 ? std::max(1, qRound(thinWidth(line, *painter_) * toPixels.m11())) : 0;
    };
    const QRect all = pixelsOf(toPixels.mapRect(toQt(outer)), 1);
    const QRect free =
        all.adjusted(pixels(inner.origin.x - outer.origin.x), pixels(inner.origin.y - outer.origin.y),
                     -pixels(outer.right() - inner.right()), -pixels(outer.bottom() - inner.bottom()));
    const QTransform toPoints = toPixels.inverted();
    outer = fromQt(toPoints.mapRect(QRectF(all)));
    inner = free.isEmpty() ? CGRect() : fromQt(toPoints.mapRect(QRectF(free)));
}

void CGContext::strokeRect(const CGRect& rect) {
    const CGFloat width = state_->now.lineWidth;
    if (width <= 0 || state_->now.stroke.isClear()) return;
    if (state_->now.dashOn > 0) return drawPath(CGPath::withRect(rect), CGPathStroke);
    // Half the line lies outside; what is odd of it inside, where it stays sharp and isn't clipped.
    const CGRect outer = rect.inset(-std::floor(width / 2), -std::floor(width / 2));
    const UIColor fill = std::exchange(state_->now.fill, state_->now.stroke);
    if (outer.size.width <= 2 * width || outer.size.height <= 2 * width)
        fillRect(outer);
    else
        fillEdges(outer, {width, width, width, width});
    state_->now.fill = fill;
}

void CGContext::fillEdges(const CGRect& rect, const UIEdgeInsets& widths) {
    if (widths == UIEdgeInsets{}) return;
    for (const QRectF& line :
         edgeLines(toQt(rect), {widths.left, widths.top, widths.right, widths.bottom}, *painter_))
        fillRect(fromQt(line));
}

void CGContext::drawPath(const CGPath& path, CGPathDrawingMode mode) {
    if (path.isEmpty()) return;
    applyRoundClip();
    setSmooth(true);
    painter_->setBrush(mode == CGPathStroke ? QBrush(Qt::NoBrush) : toQtBrush(state_->now.fill));
    painter_->setPen(mode == CGPathFill || state_->now.lineWidth <= 0 ? QPen(Qt::NoPen) : state_->pen());
    painter_->drawPath(toQt(path));
}

void CGContext::drawLinearGradient(const UIColor& from, const UIColor& to, CGPoint start, CGPoint end) {
    QLinearGradient gradient(toQt(start), toQt(end));
    gradient.setColorAt(0, toQt(from));
    gradient.setColorAt(1, toQt(to));
    if (fillRoundClip(clipBoundingBox(), gradient)) return;
    setSmooth(false);
    if (from.alpha() >= 1 && to.alpha() >= 1) PaintedTexts::cover(*painter_, toQt(clipBoundingBox()));
    painter_->fillRect(toQt(clipBoundingBox()), gradient);
}

void CGContext::drawImage(const UIImage& image, const CGRect& rect, CGFloat alpha) {
    if (alpha <= 0 || !rect.intersects(clipBoundingBox())) return;
    const QTransform toWindow = painter_->transform();
    const double ratio = painter_->device()->devicePixelRatioF();
    const QRect target = pixelsOf(toWindow.mapRect(toQt(rect)), ratio);
    constexpr double MostPixels = 4e6;  // larger ones are seen in part only, while the user zooms
    const bool isUpright = toWindow.type() <= QTransform::TxScale && toWindow.m11() > 0 && toWindow.m22() > 0;
    const bool isFitted = isUpright && double(target.width()) * target.height() <= MostPixels;
    if (isFitted && target.isEmpty()) return;
    const QSize points(std::max(1, qRound(rect.size.width)), std::max(1, qRound(rect.size.height)));
    const double zoom = std::hypot(toWindow.m11(), toWindow.m12()) * ratio;
    const QImage pixels = isFitted                              ? fittedToQt(image, target.size(), zoom)
                          : image.capInsets() == UIEdgeInsets{} ? detailsToQt(image, toQt(rect).size() * zoom)
                                                                : fittedToQt(image, points, 1);
    if (pixels.isNull()) return;

    const CGFloat opacity = painter_->opacity();
    painter_->setOpacity(opacity * std::min(alpha, 1.0));
    if (state_->now.roundClip) {
        // A brush repeats: beside its own pixels it would show the picture's opposite edge.
        const QRectF place = isFitted ? QRectF(target) : toQt(rect);
        QBrush brush(pixels);
        brush.setTransform(QTransform::fromTranslate(place.x(), place.y())
                               .scale(place.width() / pixels.width(), place.height() / pixels.height()));
        if (isFitted) painter_->setTransform(QTransform::fromScale(1 / ratio, 1 / ratio));
        const bool isDrawn = fillRoundClip(fromQt(place), brush);
        painter_->setTransform(toWindow);
        if (isDrawn) return painter_->setOpacity(opacity);
    }
    if (!pixels.hasAlphaChannel()) PaintedTexts::cover(*painter_, toQt(rect));
    if (pixels.size() == target.size() && isFitted) {
        painter_->setTransform(QTransform::fromScale(1 / ratio, 1 / ratio));
        painter_->drawImage(target.topLeft(), pixels);
        painter_->setTransform(toWindow);
    } else {
        painter_->drawImage(toQt(rect), pixels);
    }
    painter_->setOpacity(opacity);
}

void CGContext::drawImagePart(const UIImage& image, const CGRect& part, const CGRect& rect, CGFloat alpha) {
    applyRoundClip();
    const CGSize own = image.size();
    const QTransform toWindow = painter_->transform();
    const double zoom = std::hypot(toWindow.m11(), toWindow.m12()) * painter_->device()->devicePixelRatioF() *
                        std::max(rect.size.width / part.size.width, rect.size.height / part.size.height);
    const QImage pixels = detailsToQt(image, QSizeF(own.width, own.height) * zoom);
    const CGFloat across = pixels.width() / own.width, down = pixels.height() / own.height;
    const CGFloat opacity = painter_->opacity();
    painter_->setOpacity(opacity * std::min(alpha, 1.0));
    painter_->drawImage(toQt(rect), pixels,
                        QRectF(part.origin.x * across, part.origin.y * down, part.size.width * across,
                               part.size.height * down));
    painter_->setOpacity(opacity);
}

void CGContext::drawImage(const UIImage& image, const CGRect& rect, const UIImage& greyMask) {
    QImage masked = toQt(image).convertToFormat(QImage::Format_ARGB32);
    const QImage grey = toQt(greyMask).scaled(masked.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    for (int y = 0; y < masked.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(masked.scanLine(y));
        for (int x = 0; x < masked.width(); ++x) {
            const int shown = qGray(grey.pixel(x, y)) * qAlpha(row[x]) / 255;
            row[x] = (row[x] & 0x00FFFFFF) | static_cast<QRgb>(shown) << 24;
        }
    }
    painter().drawImage(toQt(rect), masked);
}

CGFloat CGContext::drawText(std::u32string_view text, CGPoint point, const UIFont& font) {
    applyRoundClip();
    const UIColor& fill = state_->now.fill;
    if (fill.patternImage()) {
        painter_->setBrushOrigin(toQt(point));
        painter_->setPen(QPen(toQtBrush(fill), 1));
    } else {
        painter_->setPen(toQt(fill));
    }
    return font.face().draw(*painter_, text, point.x, point.y + font.ascender());
}

CGFloat CGContext::drawText(std::string_view text, CGPoint point, const UIFont& font) {
    std::u32string characters;
    characters.reserve(text.size());
    for (size_t i = 0; i < text.size();) characters += TextPictures::next(text, i);
    return drawText(characters, point, font);
}

CGSize CGContext::drawText(std::string_view text, const CGRect& rect, const UIFont& font,
                           UILineBreakMode lineBreakMode, UITextAlignment alignment, int numberOfLines) {
    if (text.empty() || rect.isEmpty()) return {};
    const TextLines lines(text, font, rect.size, lineBreakMode, numberOfLines);
    const CGSize size = lines.size();
    const bool clips = size.width > rect.size.width || size.height > rect.size.height;
    if (clips) {
        saveGState();
        clipToRect(rect);
    }
    CGFloat y = rect.origin.y;
    for (const TextLines::Line& line : lines.lines()) {
        CGFloat x = rect.origin.x;
        if (alignment != UITextAlignmentLeft) {
            const CGFloat spare =
                std::max(0.0, rect.size.width - font.drawnWidth(line.characters, line.width));
            x += alignment == UITextAlignmentCenter ? std::floor(spare / 2) : spare;
        }
        drawText(line.characters, {x, y}, font);
        y += font.leading();
    }
    if (clips) restoreGState();
    return size;
}

struct CGBitmapContext::Surface {
    QImage image;
    QPainter painter;
};

CGBitmapContext::CGBitmapContext(CGSize size, CGFloat scale, bool opaque)
    : CGContext(size), surface_(std::make_unique<Surface>()) {
    if (!qApp) QtLoopHost::install();  // texts need it
    const int width = std::max(0, static_cast<int>(std::lround(size.width * scale)));
    const int height = std::max(0, static_cast<int>(std::lround(size.height * scale)));
    surface_->image = QImage(width, height, QImage::Format_ARGB32_Premultiplied);
    surface_->image.fill(opaque ? Qt::white : Qt::transparent);
    scale_ = scale;
    if (surface_->image.isNull())
        surface_->image = QImage(1, 1, QImage::Format_ARGB32_Premultiplied), isEmpty_ = true;
    surface_->painter.begin(&surface_->image);
    surface_->painter.scale(scale, scale);
    begin(surface_->painter);
}

CGBitmapContext::~CGBitmapContext() {
    while (restoreGState()) continue;  // the painter wants its saves back before it ends
}

int CGBitmapContext::pixelWidth() const {
    return isEmpty_ ? 0 : surface_->image.width();
}
int CGBitmapContext::pixelHeight() const {
    return isEmpty_ ? 0 : surface_->image.height();
}
std::shared_ptr<UIImage> CGBitmapContext::makeImage() {
    return isEmpty_ ? nullptr : fromQt(surface_->image.copy(), scale_);
}

void CGBitmapContext::drawInContext(CGContext& context, const CGRect& rect, const CGRect* part) const {
    if (isEmpty_) return;
    const QRectF pixels = part ? toQt(*part) : QRectF(surface_->image.rect());
    context.painter().drawImage(toQt(rect), surface_->image, pixels);
}
