// Points, sizes and rectangles of native views, in points of the device's screen. Plain values.
#pragma once

#include <algorithm>

using CGFloat = double;

struct CGPoint {
    CGFloat x = 0;
    CGFloat y = 0;
    bool operator==(const CGPoint&) const = default;
};

struct CGSize {
    CGFloat width = 0;
    CGFloat height = 0;
    bool operator==(const CGSize&) const = default;
};

struct CGRect {
    CGPoint origin;
    CGSize size;

    CGRect() = default;
    CGRect(CGFloat x, CGFloat y, CGFloat width, CGFloat height) : origin{x, y}, size{width, height} {}
    CGRect(CGPoint at, CGSize extent) : origin(at), size(extent) {}
    bool operator==(const CGRect&) const = default;

    CGFloat right() const { return origin.x + size.width; }
    CGFloat bottom() const { return origin.y + size.height; }
    CGPoint center() const { return {origin.x + size.width / 2, origin.y + size.height / 2}; }
    bool isEmpty() const { return size.width <= 0 || size.height <= 0; }
    /// The left and top edges are inside, the right and bottom ones are not.
    bool contains(CGPoint p) const {
        return p.x >= origin.x && p.y >= origin.y && p.x < right() && p.y < bottom();
    }
    CGRect offset(CGFloat dx, CGFloat dy) const { return {{origin.x + dx, origin.y + dy}, size}; }
    CGRect inset(CGFloat dx, CGFloat dy) const {
        return {origin.x + dx, origin.y + dy, size.width - 2 * dx, size.height - 2 * dy};
    }
    /// The common part; empty (all zero) when there is none.
    CGRect intersection(const CGRect& other) const {
        const CGFloat left = std::max(origin.x, other.origin.x), top = std::max(origin.y, other.origin.y);
        const CGFloat width = std::min(right(), other.right()) - left;
        const CGFloat height = std::min(bottom(), other.bottom()) - top;
        return width > 0 && height > 0 ? CGRect(left, top, width, height) : CGRect();
    }
    bool intersects(const CGRect& other) const { return !intersection(other).isEmpty(); }
    /// The smallest rectangle around both; an empty one adds nothing.
    CGRect united(const CGRect& other) const {
        if (isEmpty()) return other;
        if (other.isEmpty()) return *this;
        const CGFloat left = std::min(origin.x, other.origin.x), top = std::min(origin.y, other.origin.y);
        return {left, top, std::max(right(), other.right()) - left, std::max(bottom(), other.bottom()) - top};
    }
};

struct UIEdgeInsets {
    CGFloat top = 0;
    CGFloat left = 0;
    CGFloat bottom = 0;
    CGFloat right = 0;
    bool operator==(const UIEdgeInsets&) const = default;
};
