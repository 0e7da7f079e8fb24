// Where the items of a pop-out menu go, seen from the middle of its button; y grows downwards.
#pragma once

#include <string>
#include <vector>

#include "platform/base/CGGeometry.h"

/// An item flies from the button past its place to the far point, swings back to the near one, and comes to
/// rest.
struct RadialPath {
    CGPoint endPoint;
    CGPoint nearPoint;
    CGPoint farPoint;
};

namespace RadialLayout {

/// Degrees count clockwise from the left: 0 to 180 is the half circle above the button.
std::vector<RadialPath> circle(int count, int startAngle, int endAngle, int distance);
/// A row that leaves the button to the "up", "down", "left" or else right and ends at the range.
std::vector<RadialPath> lineAlong(int count, int range, const std::string& direction);
/// A row as long as the range, at a distance to the "right", "down", "left" or else up. It reads from left to
/// right or downwards.
std::vector<RadialPath> lineAcross(int count, int range, int distance, const std::string& direction);

}  // namespace RadialLayout
