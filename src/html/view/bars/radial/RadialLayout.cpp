#include "html/view/bars/radial/RadialLayout.h"

#include <cmath>
#include <numbers>

#include "os/utils/Sizes.h"
#include "platform/base/CGAffineTransform.h"

namespace {
using std::numbers::pi;
constexpr int Nearer = 10;
constexpr int Further = 20;

/// Clockwise about the button.
RadialPath turned(const RadialPath& path, double angle) {
    const CGAffineTransform turn = CGAffineTransform::rotation(angle);
    return {turn.apply(path.endPoint), turn.apply(path.nearPoint), turn.apply(path.farPoint)};
}

/// Swings on the line through the button.
RadialPath straightTo(CGPoint end) {
    const double length = std::hypot(end.x, end.y);
    if (length == 0) return {end, end, end};
    const auto at = [&](double distance) {
        return CGPoint{end.x * distance / length, end.y * distance / length};
    };
    return {end, at(length - Nearer), at(length + Further)};
}
}  // namespace

std::vector<RadialPath> RadialLayout::circle(int count, int startAngle, int endAngle, int distance) {
    std::vector<RadialPath> paths;
    const double step = count > 1 ? (double(endAngle) - startAngle) / (count - 1) : 0;
    for (int i = 0; i < count; ++i) {
        paths.push_back(turned(straightTo({-CGFloat(distance), 0}), (startAngle + i * step) * pi / 180));
    }
    return paths;
}

std::vector<RadialPath> RadialLayout::lineAlong(int count, int range, const std::string& direction) {
    const int itemSide = Utils::getPixelByDp(40), buttonSide = Utils::getPixelByDp(56);
    const double angle = direction == "up"     ? -pi / 2
                         : direction == "down" ? pi / 2
                         : direction == "left" ? pi
                                               : 0;
    std::vector<RadialPath> paths;
    for (int i = 0; i < count; ++i) {
        const auto within = [&](int length) {
            const int gap = (length - count * itemSide - buttonSide) / count;
            return CGPoint{buttonSide / 2 + (i + 0.5) * itemSide + (i + 1.0) * gap, 0};
        };
        paths.push_back(turned({within(range), within(range - Nearer), within(range + Further)}, angle));
    }
    return paths;
}

std::vector<RadialPath> RadialLayout::lineAcross(int count, int range, int distance,
                                                 const std::string& direction) {
    const bool isColumn = direction == "right" || direction == "left";
    const CGFloat away = direction == "right" || direction == "down" ? distance : -distance;
    const int step = count > 1 ? range / (count - 1) : range;
    std::vector<RadialPath> paths;
    for (int i = 0; i < count; ++i) {
        const CGFloat along = i * step - range / 2;
        paths.push_back(straightTo(isColumn ? CGPoint{away, along} : CGPoint{along, away}));
    }
    return paths;
}
