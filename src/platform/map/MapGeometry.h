// The globe as a flat square (Web Mercator), and parts of it.
#pragma once

#include <vector>

#include "platform/base/CGGeometry.h"
#include "platform/location/CLLocation.h"

/// From 0 to 1: x from the date line eastwards, y from the north downwards.
struct MKMapPoint {
    double x = 0.5;
    double y = 0.5;
    bool operator==(const MKMapPoint&) const = default;
};

/// What lies off the square, such as a pole, comes to its edge; what is no number counts as 0.
MKMapPoint MKMapPointForCoordinate(CLLocationCoordinate2D coordinate);
CLLocationCoordinate2D MKCoordinateForMapPoint(MKMapPoint point);

struct MKCoordinateRegion {
    CLLocationCoordinate2D center;
    double latitudeDelta = 0;  // degrees from edge to edge
    double longitudeDelta = 0;

    /// So many metres from edge to edge.
    static MKCoordinateRegion withDistance(CLLocationCoordinate2D center, double metres);
    /// The smallest one around some places, at least one.
    static MKCoordinateRegion around(const std::vector<CLLocationCoordinate2D>& places);
};

/// At zoom level 0 the square is one tile; each level doubles its side.
struct MapTile {
    static constexpr int Side = 256;  // points
    int zoom = 0;
    int x = 0;
    int y = 0;
    auto operator<=>(const MapTile&) const = default;
};

/// What a view of a size shows. The square repeats to the east and the west.
struct MapCamera {
    MKMapPoint center;
    double zoom = 1;
    CGSize size;

    /// Of the whole square, in points.
    double side() const;
    /// Of the repetition that is nearest to the middle.
    CGPoint pointOf(MKMapPoint place) const;
    MKMapPoint placeAt(CGPoint point) const;
    /// Moves so that the place lies at the point.
    void put(MKMapPoint place, CGPoint point);

    struct PlacedTile {
        MapTile tile;
        CGRect frame;
    };
    /// The tiles of a level that can be seen, those near the middle first.
    std::vector<PlacedTile> tilesOf(int level) const;

  private:
    /// The view's top left corner on the square, on a whole point so that tiles stay sharp.
    CGPoint corner() const;
};
