#include "html/view/charts/ChartScale.h"

#include <algorithm>
#include <cmath>

#include "os/graphics/Geometry.h"

namespace {
constexpr double GreatestShown = 1e18;

/// To one significant digit: 310 gives 400, 300 stays.
double roundedUp(double number) {
    double power = 1;
    while (number > 10 * power) power *= 10;
    return std::ceil(number / power) * power;
}
}  // namespace

ChartScale ChartScale::getMarkInfo(ScaleRule rule, double least, double greatest, int height,
                                   int stepHeight) {
    ChartScale scale{.count = std::max(0, height / stepHeight), .stepHeight = stepHeight};
    const double top = std::trunc(std::clamp(greatest, 0.0, GreatestShown)) + 1;
    const bool isRounded = rule == ScaleRule::Rounded || rule == ScaleRule::RoundedFromLeast;
    if (rule == ScaleRule::TightFromLeast || rule == ScaleRule::RoundedFromLeast)
        scale.start = std::clamp(std::trunc(least) - 1, 0.0, top - 1);
    const double span = std::max(1.0, top - scale.start), range = isRounded ? roundedUp(span) : span;
    if (scale.count == 0)
        scale.step = range;
    else if (isRounded)
        scale.step = roundedUp(std::ceil(range / scale.count));
    else
        scale.step = std::floor(range / scale.count) + 1;
    return scale;
}

int ChartScale::heightOf(double value) const {
    if (count < 1) return 0;
    return std::min(limitedLength((value - start) * stepHeight / step), count * stepHeight);
}

std::string ChartScale::textOf(int mark) const {
    char digits[40];
    std::snprintf(digits, sizeof digits, "%.0f", start + mark * step);
    return digits;
}
