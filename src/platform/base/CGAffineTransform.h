// Moves, turns and scales of views and drawings: x' = a x + c y + tx, y' = b x + d y + ty.
#pragma once

#include <algorithm>
#include <cmath>

#include "platform/base/CGGeometry.h"

struct CGAffineTransform {
    CGFloat a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    bool operator==(const CGAffineTransform&) const = default;
    bool isIdentity() const { return *this == CGAffineTransform(); }

    static CGAffineTransform translation(CGFloat x, CGFloat y) { return {1, 0, 0, 1, x, y}; }
    static CGAffineTransform scale(CGFloat x, CGFloat y) { return {x, 0, 0, y, 0, 0}; }
    /// Clockwise on the screen, in radians.
    static CGAffineTransform rotation(CGFloat angle) {
        const CGFloat cosine = std::cos(angle), sine = std::sin(angle);
        return {cosine, sine, -sine, cosine, 0, 0};
    }

    /// What comes out when this one is applied first and the next one after it.
    CGAffineTransform then(const CGAffineTransform& next) const {
        return {a * next.a + b * next.c,
                a * next.b + b * next.d,
                c * next.a + d * next.c,
                c * next.b + d * next.d,
                tx * next.a + ty * next.c + next.tx,
                tx * next.b + ty * next.d + next.ty};
    }
    CGPoint apply(CGPoint p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    /// The upright box around the turned rectangle.
    CGRect apply(const CGRect& rect) const {
        const CGPoint corners[] = {apply(rect.origin), apply(CGPoint{rect.right(), rect.origin.y}),
                                   apply(CGPoint{rect.origin.x, rect.bottom()}),
                                   apply(CGPoint{rect.right(), rect.bottom()})};
        CGFloat left = corners[0].x, right = left, top = corners[0].y, bottom = top;
        for (const CGPoint& corner : corners) {
            left = std::min(left, corner.x), right = std::max(right, corner.x);
            top = std::min(top, corner.y), bottom = std::max(bottom, corner.y);
        }
        return {left, top, right - left, bottom - top};
    }
    /// The way back; a transform that flattens everything gives the identity.
    CGAffineTransform inverted() const {
        const CGFloat determinant = a * d - b * c;
        if (determinant == 0) return {};
        return {d / determinant,
                -b / determinant,
                -c / determinant,
                a / determinant,
                (c * ty - d * tx) / determinant,
                (b * tx - a * ty) / determinant};
    }
};
