// The lines and polygons of a map. Stroking ten thousand points takes many frames' time, so they are painted
// into tiles, once for each level, and a map that is panned only copies those.
#pragma once

#include "platform/graphics/UIColor.h"
#include "platform/map/TileCache.h"

class CGContext;

struct MKOverlay {
    std::vector<CLLocationCoordinate2D> coordinates;
    bool isPolygon = false;
    UIColor strokeColor;
    UIColor fillColor = {};
    CGFloat lineWidth = 1;
};

class ShapeLayer {
  public:
    using Id = int;  // 0 is no shape

    /// Later ones lie on top.
    Id add(const MKOverlay& overlay);
    void remove(Id id);
    /// The scale is that of the screen, in pixels to a point.
    void draw(CGContext& context, const MapCamera& camera, CGFloat scale);

  private:
    struct Shape {
        MKOverlay look;  // without its coordinates
        std::vector<MKMapPoint> points;
        MKMapPoint least, most;
    };
    /// None for a tile on which nothing lies.
    std::shared_ptr<UIImage> paint(MapTile tile) const;

    std::map<Id, Shape> shapes_;
    Id lastId_ = 0;
    TileCache pictures_;
    CGFloat scale_ = 1;  // of the pictures
};
