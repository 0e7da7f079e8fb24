// An outline of lines and arcs to fill, stroke or clip to. A plain value that knows nothing of any context.
#pragma once

#include <vector>

#include "platform/base/CGGeometry.h"

class CGPath {
  public:
    static CGPath withRect(const CGRect& rect);
    static CGPath withRoundedRect(const CGRect& rect, CGFloat radius);
    static CGPath withEllipse(const CGRect& rect);

    void moveTo(CGPoint point);
    void lineTo(CGPoint point);
    /// Angles in radians, 0 to the right and growing downwards on the screen, as y does. A line joins the
    /// path's end to the arc's start. Clockwise is meant with y growing upwards: on the screen false runs
    /// clockwise.
    void addArc(CGPoint center, CGFloat radius, CGFloat startAngle, CGFloat endAngle, bool clockwise);
    void addRect(const CGRect& rect);
    void addEllipse(const CGRect& rect);
    /// What lines along the edges of a rectangle with round corners leave free: its corners are ovals, or
    /// square where a line is as wide as the radius. It runs the other way round than the rectangle's own
    /// outline, so that nothing is left between both where they lie on each other.
    void addInsideOfRounded(const CGRect& rect, CGFloat radius, const CGRect& inside);
    void close();
    bool isEmpty() const { return steps_.empty(); }

    /// One step of the outline, as the context reads it.
    struct Step {
        enum Kind { Move, Line, Arc, Ellipse, Close } kind;
        CGRect frame;            // Move, Line: the origin is the point. Arc, Ellipse: the box around the oval
        CGFloat startAngle = 0;  // Arc: radians
        CGFloat sweep = 0;       // Arc: radians, growing clockwise on the screen
    };
    const std::vector<Step>& steps() const { return steps_; }

  private:
    std::vector<Step> steps_;
};
