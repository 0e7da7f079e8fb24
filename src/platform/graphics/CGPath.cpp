#include "platform/graphics/CGPath.h"

#include <cmath>
#include <numbers>

using std::numbers::pi;

CGPath CGPath::withRect(const CGRect& rect) {
    CGPath path;
    path.addRect(rect);
    return path;
}

CGPath CGPath::withRoundedRect(const CGRect& rect, CGFloat radius) {
    radius = std::min({radius, rect.size.width / 2, rect.size.height / 2});
    if (radius <= 0) return withRect(rect);
    CGPath path;
    const CGFloat left = rect.origin.x + radius, top = rect.origin.y + radius;
    const CGFloat right = rect.right() - radius, bottom = rect.bottom() - radius;
    path.addArc({left, top}, radius, pi, 1.5 * pi, false);
    path.addArc({right, top}, radius, 1.5 * pi, 2 * pi, false);
    path.addArc({right, bottom}, radius, 0, 0.5 * pi, false);
    path.addArc({left, bottom}, radius, 0.5 * pi, pi, false);
    path.close();
    return path;
}

CGPath CGPath::withEllipse(const CGRect& rect) {
    CGPath path;
    path.addEllipse(rect);
    return path;
}

void CGPath::moveTo(CGPoint point) {
    steps_.push_back({Step::Move, {point, {}}});
}
void CGPath::lineTo(CGPoint point) {
    steps_.push_back({Step::Line, {point, {}}});
}

void CGPath::addArc(CGPoint center, CGFloat radius, CGFloat startAngle, CGFloat endAngle, bool clockwise) {
    CGFloat sweep = endAngle - startAngle;
    if (std::abs(sweep) < 2 * pi) {
        if (!clockwise && sweep < 0) sweep += 2 * pi;
        if (clockwise && sweep > 0) sweep -= 2 * pi;
    } else {
        sweep = clockwise ? -2 * pi : 2 * pi;
    }
    const CGRect box(center.x - radius, center.y - radius, 2 * radius, 2 * radius);
    steps_.push_back({Step::Arc, box, startAngle, sweep});
}

void CGPath::addRect(const CGRect& rect) {
    moveTo(rect.origin);
    lineTo({rect.right(), rect.origin.y});
    lineTo({rect.right(), rect.bottom()});
    lineTo({rect.origin.x, rect.bottom()});
    close();
}

void CGPath::addEllipse(const CGRect& rect) {
    steps_.push_back({Step::Ellipse, rect});
}

void CGPath::addInsideOfRounded(const CGRect& rect, CGFloat radius, const CGRect& inside) {
    radius = std::min({radius, rect.size.width / 2, rect.size.height / 2});
    for (int corner = 0; corner < 4; ++corner) {  // from the top left one down
        const bool isRight = corner >= 2, isBottom = corner == 1 || corner == 2;
        const CGPoint tip{isRight ? inside.right() : inside.origin.x,
                          isBottom ? inside.bottom() : inside.origin.y};
        const CGPoint middle{isRight ? rect.right() - radius : rect.origin.x + radius,
                             isBottom ? rect.bottom() - radius : rect.origin.y + radius};
        const CGFloat across = isRight ? tip.x - middle.x : middle.x - tip.x;
        const CGFloat down = isBottom ? tip.y - middle.y : middle.y - tip.y;
        const bool isRound = across > 0 && down > 0;
        if (corner == 0) moveTo({isRound ? middle.x : tip.x, tip.y});
        if (isRound) {
            const CGRect oval(middle.x - across, middle.y - down, 2 * across, 2 * down);
            steps_.push_back({Step::Arc, oval, (3 - corner) * pi / 2, -pi / 2});
        } else {
            lineTo(tip);
        }
    }
    close();
}

void CGPath::close() {
    steps_.push_back({Step::Close, {}});
}
