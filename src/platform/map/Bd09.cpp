// The numbers are those of the published formulas and have no meaning of their own.
#include "platform/map/Bd09.h"

#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

bool isInChina(CLLocationCoordinate2D place) {
    return place.longitude > 72.004 && place.longitude < 137.8347 && place.latitude > 0.8293 &&
           place.latitude < 55.8271;
}

double wave(double height, double angle) {
    return height * std::sin(angle * pi) * 2 / 3;
}

CLLocationCoordinate2D gcj02Of(CLLocationCoordinate2D place) {
    const double x = place.longitude - 105, y = place.latitude - 35;
    const double ripple = wave(20, 6 * x) + wave(20, 2 * x) + 0.1 * x * y;
    const double north = -100 + 2 * x + 3 * y + 0.2 * y * y + 0.2 * std::sqrt(std::abs(x)) + ripple +
                         wave(20, y) + wave(40, y / 3) + wave(160, y / 12) + wave(320, y / 30);
    const double east = 300 + x + 2 * y + 0.1 * x * x + 0.1 * std::sqrt(std::abs(x)) + ripple + wave(20, x) +
                        wave(40, x / 3) + wave(150, x / 12) + wave(300, x / 30);

    // From metres to degrees, on Krasovsky's ellipsoid.
    constexpr double Axis = 6378245, SquaredEccentricity = 0.00669342162296594323;
    const double latitude = place.latitude * pi / 180;
    const double flattened = 1 - SquaredEccentricity * std::pow(std::sin(latitude), 2);
    const double northRadius = Axis * (1 - SquaredEccentricity) / std::pow(flattened, 1.5);
    const double eastRadius = Axis / std::sqrt(flattened) * std::cos(latitude);
    return {place.latitude + north / northRadius * 180 / pi, place.longitude + east / eastRadius * 180 / pi};
}

CLLocationCoordinate2D shifted(CLLocationCoordinate2D wgs84) {
    constexpr double Turn = pi * 3000 / 180;
    const auto [y, x] = gcj02Of(wgs84);
    const double length = std::hypot(x, y) + 0.00002 * std::sin(y * Turn);
    const double angle = std::atan2(y, x) + 0.000003 * std::cos(x * Turn);
    return {length * std::sin(angle) + 0.006, length * std::cos(angle) + 0.0065};
}

}  // namespace

CLLocationCoordinate2D Bd09::fromWgs84(CLLocationCoordinate2D place) {
    return isInChina(place) ? shifted(place) : place;
}

CLLocationCoordinate2D Bd09::toWgs84(CLLocationCoordinate2D place) {
    if (!isInChina(place)) return place;
    // The shift has no inverse, but hardly changes over its own length: each round gains two digits.
    CLLocationCoordinate2D guess = place;
    for (int round = 0; round < 3; ++round) {
        const CLLocationCoordinate2D reached = shifted(guess);
        guess.latitude += place.latitude - reached.latitude;
        guess.longitude += place.longitude - reached.longitude;
    }
    return guess;
}
