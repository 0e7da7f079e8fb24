#include "platform/map/PinLayer.h"

#include <cmath>
#include <numbers>
#include <ranges>
#include <unordered_set>

#include "platform/controls/ControlColors.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr CGSize PinSize{24, 32};
constexpr CGFloat FingerSlack = 8;
constexpr double DropTime = 0.3;  // seconds
constexpr CGFloat DropHeight = 60;

std::shared_ptr<UIImage> paintRedPin(CGFloat scale) {
    using std::numbers::pi;
    constexpr CGFloat Radius = 10.5;
    const CGPoint head{PinSize.width / 2, PinSize.width / 2};
    CGPath drop;
    drop.addArc(head, Radius, 0.81 * pi, 2.19 * pi, false);
    drop.lineTo({head.x, PinSize.height - 1});
    drop.close();

    CGBitmapContext picture(PinSize, scale);
    picture.setFillColor(ControlColors::destructive());
    picture.setStrokeColor(UIColor::whiteColor());
    picture.setLineWidth(1.5);
    picture.setLineJoin(CGLineJoinRound);
    picture.drawPath(drop, CGPathFillStroke);
    picture.setFillColor(UIColor::whiteColor());
    picture.fillPath(CGPath::withEllipse({head.x - 4, head.y - 4, 8, 8}));
    return picture.makeImage();
}

/// The middle of its lower edge stands on the place.
CGRect standingOn(CGPoint foot, const MKAnnotation& annotation) {
    const CGSize size = annotation.image ? annotation.image->size() : PinSize;
    return {{std::round(foot.x - size.width / 2), std::round(foot.y - size.height)}, size};
}

}  // namespace

void PinLayer::add(const std::shared_ptr<MKAnnotation>& annotation, double dropTime) {
    pins_.push_back({annotation, MKMapPointForCoordinate(annotation->coordinate), dropTime});
}

void PinLayer::remove(const MKAnnotations& annotations) {
    const std::unordered_set going(annotations.begin(), annotations.end());
    std::erase_if(pins_, [&going](const Pin& pin) { return going.contains(pin.annotation); });
}

MKAnnotations PinLayer::annotations() const {
    MKAnnotations all;
    for (const Pin& pin : pins_) all.push_back(pin.annotation);
    return all;
}

std::shared_ptr<MKAnnotation> PinLayer::annotationAt(CGPoint point, const MapCamera& camera) const {
    for (const CGFloat slack : {0.0, FingerSlack})
        for (const Pin& pin : pins_ | std::views::reverse)
            if (standingOn(camera.pointOf(pin.place), *pin.annotation).inset(-slack, -slack).contains(point))
                return pin.annotation;
    return nullptr;
}

CGRect PinLayer::frameOf(const MKAnnotation& annotation, const MapCamera& camera) {
    return standingOn(camera.pointOf(MKMapPointForCoordinate(annotation.coordinate)), annotation);
}

bool PinLayer::draw(CGContext& context, const MapCamera& camera, CGFloat scale, const MKAnnotation* inFront) {
    if (pins_.empty()) return false;
    if (!redPin_ || redPin_->scale() != scale) redPin_ = paintRedPin(scale);
    const CGRect seen = context.clipBoundingBox();
    const double now = RunLoop::main().now();
    bool isDropping = false;
    const auto drawPin = [&](const Pin& pin) {
        const CGRect frame = standingOn(camera.pointOf(pin.place), *pin.annotation);
        if (!frame.intersects(seen)) return;
        if (pin.annotation->image) return context.drawImage(*pin.annotation->image, frame);
        const double fallen = std::min(1.0, (now - pin.dropTime) / DropTime);
        isDropping |= fallen < 1;
        context.drawImage(*redPin_, frame.offset(0, -DropHeight * (1 - fallen * fallen)), fallen);
    };
    const Pin* last = nullptr;
    for (const Pin& pin : pins_) {
        if (pin.annotation.get() == inFront) {
            last = &pin;
        } else {
            drawPin(pin);
        }
    }
    if (last) drawPin(*last);
    return isDropping;
}
