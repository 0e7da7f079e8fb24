#include "platform/location/CLLocation.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

std::string degreesText(double degrees) {
    char text[320];  // the largest number has 309 digits
    return {text, std::to_chars(text, std::end(text), degrees, std::chars_format::fixed, 6).ptr};
}

bool CLLocationCoordinate2D::isValid() const {
    return std::abs(longitude) < 180.00000001 && std::abs(latitude) < 90.00000001;
}

std::string CLLocationCoordinate2D::text() const {
    return degreesText(latitude) + "," + degreesText(longitude);
}

double metresBetween(CLLocationCoordinate2D from, CLLocationCoordinate2D to) {
    constexpr double EarthRadius = 6371008.8;
    constexpr double Radians = std::numbers::pi / 180;
    const double north = std::sin((to.latitude - from.latitude) * Radians / 2);
    const double east = std::sin((to.longitude - from.longitude) * Radians / 2);
    const double chord =
        north * north + std::cos(from.latitude * Radians) * std::cos(to.latitude * Radians) * east * east;
    return 2 * EarthRadius * std::asin(std::sqrt(std::clamp(chord, 0.0, 1.0)));
}
