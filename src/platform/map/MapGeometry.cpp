#include "platform/map/MapGeometry.h"

#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

constexpr double NorthEdge = 85.0511287798;
constexpr double MetresOfADegree = 111195;

double within(double degrees, double limit) {
    return std::isnan(degrees) ? 0 : std::clamp(degrees, -limit, limit);
}

}  // namespace

MKMapPoint MKMapPointForCoordinate(CLLocationCoordinate2D coordinate) {
    const double latitude = within(coordinate.latitude, NorthEdge) * pi / 180;
    return {0.5 + within(coordinate.longitude, 180) / 360, 0.5 - std::asinh(std::tan(latitude)) / (2 * pi)};
}

CLLocationCoordinate2D MKCoordinateForMapPoint(MKMapPoint point) {
    return {std::atan(std::sinh((0.5 - point.y) * 2 * pi)) * 180 / pi, (point.x - 0.5) * 360};
}

MKCoordinateRegion MKCoordinateRegion::withDistance(CLLocationCoordinate2D center, double metres) {
    const double degrees = metres / MetresOfADegree;
    return {center, degrees, degrees / std::cos(within(center.latitude, NorthEdge) * pi / 180)};
}

MKCoordinateRegion MKCoordinateRegion::around(const std::vector<CLLocationCoordinate2D>& places) {
    const auto [south, north] = std::ranges::minmax(places, {}, &CLLocationCoordinate2D::latitude);
    const auto [west, east] = std::ranges::minmax(places, {}, &CLLocationCoordinate2D::longitude);
    return {{(south.latitude + north.latitude) / 2, (west.longitude + east.longitude) / 2},
            north.latitude - south.latitude,
            east.longitude - west.longitude};
}

double MapCamera::side() const {
    return MapTile::Side * std::exp2(zoom);
}

CGPoint MapCamera::corner() const {
    return {std::round(center.x * side() - size.width / 2), std::round(center.y * side() - size.height / 2)};
}

CGPoint MapCamera::pointOf(MKMapPoint place) const {
    const double x = place.x - std::round(place.x - center.x);
    const CGPoint from = corner();
    return {x * side() - from.x, place.y * side() - from.y};
}

MKMapPoint MapCamera::placeAt(CGPoint point) const {
    return {center.x + (point.x - size.width / 2) / side(), center.y + (point.y - size.height / 2) / side()};
}

void MapCamera::put(MKMapPoint place, CGPoint point) {
    center = {place.x - (point.x - size.width / 2) / side(), place.y - (point.y - size.height / 2) / side()};
}

std::vector<MapCamera::PlacedTile> MapCamera::tilesOf(int level) const {
    const int count = 1 << level;
    const double step = side() / count;
    const CGPoint from = corner();
    const auto edge = [step](int index, double origin) { return std::round(index * step - origin); };

    std::vector<PlacedTile> tiles;
    for (int y = std::max(0, int(from.y / step)); y < count && edge(y, from.y) < size.height; ++y) {
        for (int x = int(std::floor(from.x / step)); edge(x, from.x) < size.width; ++x) {
            const CGPoint at{edge(x, from.x), edge(y, from.y)};
            tiles.push_back({{level, (x % count + count) % count, y},
                             {at, {edge(x + 1, from.x) - at.x, edge(y + 1, from.y) - at.y}}});
        }
    }
    std::ranges::sort(tiles, {}, [this](const PlacedTile& placed) {
        const CGPoint middle = placed.frame.center();
        return std::hypot(middle.x - size.width / 2, middle.y - size.height / 2);
    });
    return tiles;
}
