#include "platform/views/ViewPainter.h"

#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <algorithm>
#include <cmath>
#include <typeinfo>

#include "platform/graphics/PaintedTexts.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/graphics/ThinLines.h"
#include "platform/views/Display.h"
#include "platform/views/TransitionPainter.h"
#include "platform/views/UIViewExtras.h"

int ViewPainter::pictures_ = 0;
int ViewPainter::keeping_ = 0;
UIView* ViewPainter::drawing_ = nullptr;

/// What the view looks like at this moment.
struct ViewPainter::Look {
    CGRect bounds;
    const UIColor* background;
    CGFloat radius;
};

namespace {

QTransform toQt(const CGAffineTransform& t) {
    return {t.a, t.b, t.c, t.d, t.tx, t.ty};
}

CGFloat radiusOf(const CALayer* layer, const CGRect& bounds) {
    return layer ? std::min({layer->cornerRadius(), bounds.size.width / 2, bounds.size.height / 2}) : 0;
}

/// A picture holds at most what a large screen shows, whatever the view's size.
QRect pixelsOf(const QRectF& area, const QPaintDevice* device) {
    return area.toAlignedRect().intersected(QRect(0, 0, device->width(), device->height()));
}

}  // namespace

void ViewPainter::paint(UIView& view, const QTransform& toPixels, const CGRect& area) {
    if (view.hidden_) return;
    CGFloat alpha = view.alpha_;
    Look look{view.bounds(), &view.backgroundColor_, 0};
    QTransform own = toPixels;
    CGRect inside;
    ViewLook animated;
    const UIView::Extras* const extras = view.extras_.get();
    if (!extras || (extras->transform.isIdentity() && !extras->animations)) {
        const CGFloat dx = view.box_.origin.x - view.boundsOrigin_.x,
                      dy = view.box_.origin.y - view.boundsOrigin_.y;
        own.translate(dx, dy);
        inside = area.offset(-dx, -dy);
    } else {
        animated = ViewAnimator::look(view);
        alpha = animated.alpha;
        look = {{animated.boundsOrigin, animated.box.size}, &animated.background, 0};
        const CGPoint middle = animated.box.center();
        const CGAffineTransform way =
            CGAffineTransform::translation(-look.bounds.center().x, -look.bounds.center().y)
                .then(animated.transform)
                .then(CGAffineTransform::translation(middle.x, middle.y));
        if (way.a * way.d == way.b * way.c) return;  // flat
        own = toQt(way) * toPixels;
        inside = way.inverted().apply(area);
    }
    if (alpha < 0.01) return;
    if (view.clips_) inside = inside.intersection(look.bounds);
    if (inside.isEmpty()) return;

    const std::shared_ptr<UIView> keep = view.shared_from_this();
    look.radius = radiusOf(extras ? extras->layer.get() : nullptr, look.bounds);
    const bool draws = typeid(view) != typeid(UIView);
    const bool cut = view.clips_ && look.radius > 0 && (draws || !view.subviews_.empty());
    const bool blends = extras && extras->animations && !ViewAnimator::showsAtRest() &&
                        (extras->animations->transition ||
                         std::any_of(extras->animations->onLayer.begin(), extras->animations->onLayer.end(),
                                     [](const auto& running) { return running.oldContent != nullptr; }));
    if (cut || blends || (alpha < 0.999 && !view.subviews_.empty())) {
        painter_.setOpacity(alpha);
        composeApart(view, look, own, inside);
        painter_.setOpacity(1);
    } else {
        content(view, look, own, inside, alpha);
    }
}

void ViewPainter::background(const Look& look, const QTransform& toPixels, const CGRect& visible) {
    if (look.background->isClear()) return;
    painter_.setWorldTransform(toPixels);
    const QRectF all = ::toQt(look.bounds);
    if (look.background->alpha() >= 1) PaintedTexts::cover(painter_, all);
    if (look.background->patternImage()) painter_.setBrushOrigin(all.topLeft());
    if (look.radius <= 0) {
        painter_.setRenderHint(QPainter::Antialiasing, isTurned(toPixels));
        if (look.background->patternImage())
            painter_.fillRect(::toQt(visible), toQtBrush(*look.background));
        else if (const QRectF line = thinLine(all, painter_); line != all)
            painter_.fillRect(line, ::toQt(*look.background));
        else
            painter_.fillRect(::toQt(visible), ::toQt(*look.background));
        painter_.setRenderHint(QPainter::Antialiasing, false);
        return;
    }
    painter_.setRenderHint(QPainter::Antialiasing);
    painter_.setPen(Qt::NoPen);
    painter_.setBrush(toQtBrush(*look.background));
    painter_.drawRoundedRect(all, look.radius, look.radius);
    painter_.setRenderHint(QPainter::Antialiasing, false);
}

void ViewPainter::border(const UIView& view, const CGRect& bounds, const QTransform& toPixels) {
    const CALayer* const layer = view.extras_ ? view.extras_->layer.get() : nullptr;
    if (!layer || layer->borderWidth() <= 0 || layer->borderColor().isClear()) return;
    painter_.setWorldTransform(toPixels);
    const QColor color = ::toQt(layer->borderColor());
    const CGFloat pixel = 1 / std::max(0.01, std::hypot(toPixels.m11(), toPixels.m12()));
    const CGFloat width = std::max(thinWidth(layer->borderWidth(), painter_), pixel);
    const CGFloat radius = radiusOf(layer, bounds);
    if (radius > 0) {
        const CGRect middle = bounds.inset(width / 2, width / 2);
        painter_.setRenderHint(QPainter::Antialiasing);
        painter_.setPen(QPen(color, width));
        painter_.setBrush(Qt::NoBrush);
        painter_.drawRoundedRect(::toQt(middle), std::max(0.0, radius - width / 2),
                                 std::max(0.0, radius - width / 2));
        painter_.setRenderHint(QPainter::Antialiasing, false);
        return;
    }
    const CGFloat x = bounds.origin.x, y = bounds.origin.y, w = bounds.size.width, h = bounds.size.height;
    painter_.fillRect(QRectF(x, y, w, std::min(width, h)), color);
    if (h <= width) return;
    painter_.fillRect(QRectF(x, y + h - width, w, width), color);
    painter_.fillRect(QRectF(x, y + width, std::min(width, w), h - 2 * width), color);
    painter_.fillRect(QRectF(x + w - width, y + width, std::min(width, w), h - 2 * width), color);
}

void ViewPainter::content(UIView& view, const Look& look, const QTransform& toPixels, const CGRect& area,
                          CGFloat alpha) {
    const CGRect visible = area.intersection(look.bounds);
    if (alpha < 0.999) painter_.setOpacity(alpha);
    const auto draw = [&](auto method) {
        painter_.save();
        painter_.setWorldTransform(toPixels);
        painter_.setClipRect(::toQt(look.bounds),
                             painter_.hasClipping() ? Qt::IntersectClip : Qt::ReplaceClip);
        // The drawing area counts from the origin of the view's coordinates.
        CGContext context(painter_, {look.bounds.right(), look.bounds.bottom()});
        UIView* const outer = std::exchange(drawing_, &view);
        (view.*method)(visible, context);
        drawing_ = outer;
        painter_.restore();
    };
    if (!visible.isEmpty()) {
        background(look, toPixels, visible);
        if (typeid(view) != typeid(UIView)) draw(&UIView::drawRect);
    }

    if (!view.subviews_.empty()) {
        view.reach();
        const bool clip = view.clips_ && view.overflows_;
        if (clip) {
            painter_.save();
            painter_.setWorldTransform(toPixels);
            painter_.setClipRect(::toQt(look.bounds),
                                 painter_.hasClipping() ? Qt::IntersectClip : Qt::ReplaceClip);
        }
        const auto& views = view.subviews_;
        size_t next = 0;
        const bool inRows = view.inRows_;
        if (inRows)
            next =
                static_cast<size_t>(std::partition_point(views.begin(), views.end(),
                                                         [&](const auto& child) {
                                                             return child->reach().bottom() <= area.origin.y;
                                                         }) -
                                    views.begin());
        for (; next < views.size(); ++next) {
            const CGRect& reach = views[next]->reach();
            if (inRows && reach.origin.y >= area.bottom()) break;
            if (reach.origin.x < area.right() && reach.right() > area.origin.x &&
                reach.origin.y < area.bottom() && reach.bottom() > area.origin.y)
                paint(*views[next], toPixels, area);
        }
        if (clip) painter_.restore();
    }

    border(view, look.bounds, toPixels);
    if (view.drawsOver_ && !visible.isEmpty()) draw(&UIView::drawOver);
    if (alpha < 0.999) painter_.setOpacity(1);
}

QImage ViewPainter::contentImage(UIView& view, const Look& look, const QTransform& toPixels) {
    const QRect pixels = pixelsOf(toPixels.mapRect(::toQt(look.bounds)), painter_.device());
    QImage image(pixels.size().expandedTo({1, 1}), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setClipRect(image.rect());
    ViewPainter(painter).content(view, look, toPixels * QTransform::fromTranslate(-pixels.x(), -pixels.y()),
                                 look.bounds, 1);
    return image;
}

void ViewPainter::composeApart(UIView& view, const Look& look, const QTransform& toPixels,
                               const CGRect& area) {
    const UIView::Extras* const extras = view.extras_.get();
    const ViewAnimations* const animations =
        extras && !ViewAnimator::showsAtRest() ? extras->animations.get() : nullptr;
    CGRect covered = look.bounds;
    if (!view.clips_)
        for (const auto& child : view.subviews_) covered = covered.united(child->reach());
    const CGRect reached = area.intersection(covered);
    const QRect pixels = pixelsOf(toPixels.mapRect(::toQt(reached)), painter_.device());
    if (pixels.isEmpty()) return;
    QImage image(pixels.size(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    {
        QPainter painter(&image);
        painter.setClipRect(image.rect());
        const PaintedTexts::Surface apart(painter, painter_, pixels.topLeft());
        const QTransform here = toPixels * QTransform::fromTranslate(-pixels.x(), -pixels.y());
        const QRectF bounds = ::toQt(look.bounds);
        const double now = RunLoop::main().now();
        const auto* const transition = animations ? animations->transition.get() : nullptr;
        if (transition && TransitionPainter::needsNewPicture(transition->option)) {
            const QImage newContent = ViewPainter(painter).contentImage(view, look, here);
            painter.setWorldTransform(here);
            TransitionPainter::draw(painter, bounds, ::toQt(*transition->oldContent), newContent,
                                    transition->option, transition->group->progressAt(now));
        } else {
            ViewPainter(painter).content(view, look, here, area, 1);
            painter.setWorldTransform(here);
            if (transition)
                TransitionPainter::draw(painter, bounds, ::toQt(*transition->oldContent), {},
                                        transition->option, transition->group->progressAt(now));
        }
        if (animations)
            for (const auto& running : animations->onLayer)
                if (running.oldContent && running.animation->duration() > 0)
                    TransitionPainter::draw(
                        painter, bounds, ::toQt(*running.oldContent), {},
                        UIViewAnimationOptionTransitionCrossDissolve,
                        std::clamp((now - running.start) / running.animation->duration(), 0.0, 1.0));
        if (view.clips_ && look.radius > 0) {
            QPainterPath outside;
            outside.addRect(bounds.adjusted(-2, -2, 2, 2));
            outside.addRoundedRect(bounds, look.radius, look.radius);
            painter.setWorldTransform(here);
            painter.setRenderHint(QPainter::Antialiasing);
            painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
            painter.fillPath(outside, Qt::black);
        }
    }
    painter_.resetTransform();
    painter_.drawImage(pixels.topLeft(), image);
}

std::shared_ptr<UIImage> ViewPainter::picture(UIView& view, CGSize size, CGFloat scale) {
    view.layoutIfNeeded();
    const CGRect bounds = view.bounds();
    if (size.width <= 0 || size.height <= 0) size = bounds.size;
    if (scale <= 0) scale = Display::main().pixelScale();
    const QSize pixels(static_cast<int>(std::ceil(size.width * scale)),
                       static_cast<int>(std::ceil(size.height * scale)));
    if (bounds.isEmpty() || pixels.isEmpty()) return {};
    QImage image(pixels, QImage::Format_ARGB32_Premultiplied);
    if (image.isNull()) return {};
    image.fill(Qt::transparent);
    {
        const TakingPicture taking;
        QPainter painter(&image);
        painter.setClipRect(image.rect());
        QTransform toPixels;
        toPixels.scale(scale * size.width / bounds.size.width, scale * size.height / bounds.size.height);
        toPixels.translate(-bounds.origin.x, -bounds.origin.y);
        const CALayer* const layer = view.extras_ ? view.extras_->layer.get() : nullptr;
        ViewPainter(painter).content(view, {bounds, &view.backgroundColor_, radiusOf(layer, bounds)},
                                     toPixels, bounds, 1);
    }
    return fromQt(image, scale);
}
