#include "platform/map/ShapeLayer.h"

#include <cmath>

#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

namespace {

using Points = std::vector<CGPoint>;

constexpr CGFloat WidestLine = 200;
constexpr CGFloat SmallestStep = 0.5;  // points; nobody sees a smaller one
constexpr size_t StepsInAStroke = 24;

/// One side of the area that is painted. At deep levels a shape's points lie millions of pixels away, which
/// is more than the painter can count, so shapes are cut at each side.
struct Side {
    CGFloat CGPoint::*axis;
    CGFloat limit;
    int inwards;  // the direction along the axis

    bool keeps(CGPoint point) const { return (point.*axis - limit) * inwards >= 0; }
    CGPoint crossing(CGPoint from, CGPoint to) const {
        const double share = (limit - from.*axis) / (to.*axis - from.*axis);
        return {from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share};
    }
};

/// Where the outline leaves the tile, it runs along just outside of it.
Points cutToTile(Points points, CGFloat margin, bool isClosed) {
    const CGFloat near = -margin, far = MapTile::Side + margin;
    for (const Side& side : {Side{&CGPoint::x, near, 1}, Side{&CGPoint::x, far, -1},
                             Side{&CGPoint::y, near, 1}, Side{&CGPoint::y, far, -1}}) {
        Points kept;
        for (size_t i = 0; i < points.size(); ++i) {
            const CGPoint before = i > 0 ? points[i - 1] : isClosed ? points.back() : points[0];
            if (side.keeps(before) != side.keeps(points[i])) kept.push_back(side.crossing(before, points[i]));
            if (side.keeps(points[i])) kept.push_back(points[i]);
        }
        points = std::move(kept);
    }
    return points;
}

Points pointsOnTile(const std::vector<MKMapPoint>& places, MapTile tile) {
    const double count = std::exp2(tile.zoom);
    Points points;
    points.reserve(places.size());
    for (const MKMapPoint& place : places) {
        const CGPoint point{(place.x * count - tile.x) * MapTile::Side,
                            (place.y * count - tile.y) * MapTile::Side};
        if (points.empty() || &place == &places.back() ||
            std::abs(point.x - points.back().x) + std::abs(point.y - points.back().y) >= SmallestStep)
            points.push_back(point);
    }
    return points;
}

CGPath pathThrough(const Points& points, size_t first, size_t last) {
    CGPath path;
    path.moveTo(points[first]);
    for (size_t i = first + 1; i <= last; ++i) path.lineTo(points[i]);
    return path;
}

void paintShape(CGContext& context, Points points, const MKOverlay& look) {
    if (look.isPolygon) {
        points.push_back(points.front());
        context.setFillColor(look.fillColor);
        context.fillPath(pathThrough(points, 0, points.size() - 1));
    }
    context.setStrokeColor(look.strokeColor);
    context.setLineWidth(look.lineWidth);
    context.setLineCap(CGLineCapRound);
    context.setLineJoin(CGLineJoinRound);
    // Many short strokes are far quicker than a long one, but a translucent line would show where they meet.
    const size_t steps = look.strokeColor.alpha() < 1 ? points.size() : StepsInAStroke;
    for (size_t first = 0; first + 1 < points.size(); first += steps)
        context.strokePath(pathThrough(points, first, std::min(first + steps, points.size() - 1)));
}

}  // namespace

ShapeLayer::Id ShapeLayer::add(const MKOverlay& overlay) {
    Shape shape{overlay, {}, {1, 1}, {0, 0}};
    shape.look.lineWidth = std::min(overlay.lineWidth, WidestLine);
    for (const CLLocationCoordinate2D& coordinate : std::exchange(shape.look.coordinates, {})) {
        const MKMapPoint point = shape.points.emplace_back(MKMapPointForCoordinate(coordinate));
        shape.least = {std::min(shape.least.x, point.x), std::min(shape.least.y, point.y)};
        shape.most = {std::max(shape.most.x, point.x), std::max(shape.most.y, point.y)};
    }
    shapes_.emplace(++lastId_, std::move(shape));
    pictures_.clear();
    return lastId_;
}

void ShapeLayer::remove(Id id) {
    if (shapes_.erase(id)) pictures_.clear();
}

void ShapeLayer::draw(CGContext& context, const MapCamera& camera, CGFloat scale) {
    if (shapes_.empty()) return;
    if (std::exchange(scale_, scale) != scale) pictures_.clear();
    const auto tiles = camera.tilesOf(std::lround(camera.zoom));
    pictures_.reserveFor(tiles.size());
    for (const auto& [tile, frame] : tiles) {
        if (!pictures_.find(tile)) pictures_.put(tile, paint(tile));
        if (const auto& picture = *pictures_.find(tile))
            context.drawImagePart(*picture, {{}, picture->size()}, frame);
    }
}

std::shared_ptr<UIImage> ShapeLayer::paint(MapTile tile) const {
    const double count = std::exp2(tile.zoom);
    std::unique_ptr<CGBitmapContext> picture;
    for (const auto& [id, shape] : shapes_) {
        const CGFloat margin = shape.look.lineWidth / 2 + 2;
        const double reach = margin / MapTile::Side;
        if (shape.most.x * count + reach < tile.x || shape.least.x * count - reach > tile.x + 1 ||
            shape.most.y * count + reach < tile.y || shape.least.y * count - reach > tile.y + 1)
            continue;
        Points points = cutToTile(pointsOnTile(shape.points, tile), margin, shape.look.isPolygon);
        if (points.size() < 2) continue;
        if (!picture)
            picture = std::make_unique<CGBitmapContext>(CGSize{MapTile::Side, MapTile::Side}, scale_);
        paintShape(*picture, std::move(points), shape.look);
    }
    return picture ? picture->makeImage() : nullptr;
}
