// The annotations of a map. They are painted, not views, so that a map bears thousands.
#pragma once

#include "platform/map/MKAnnotation.h"
#include "platform/map/MapGeometry.h"

class CGContext;

class PinLayer {
  public:
    /// Later ones lie on top. Pins drop in from the time given, by the run loop's clock.
    void add(const std::shared_ptr<MKAnnotation>& annotation, double dropTime);
    void remove(const MKAnnotations& annotations);
    MKAnnotations annotations() const;

    /// The top-most one that a finger at the point means, or none.
    std::shared_ptr<MKAnnotation> annotationAt(CGPoint point, const MapCamera& camera) const;
    /// What it covers in the view.
    static CGRect frameOf(const MKAnnotation& annotation, const MapCamera& camera);
    /// The scale is that of the screen. Answers whether a pin is still dropping.
    bool draw(CGContext& context, const MapCamera& camera, CGFloat scale, const MKAnnotation* inFront);

  private:
    struct Pin {
        std::shared_ptr<MKAnnotation> annotation;
        MKMapPoint place;
        double dropTime;
    };
    std::vector<Pin> pins_;
    std::shared_ptr<UIImage> redPin_;
};
