// A mark on a map: a pin or a picture that stands on a place, with a callout when it is selected.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/location/CLLocation.h"

class UIImage;

struct MKAnnotation {
    virtual ~MKAnnotation() = default;

    CLLocationCoordinate2D coordinate;  // WGS-84; to move a mark, add it to the map again
    std::string title;                  // without one there is no callout
    std::string subtitle;
    std::shared_ptr<UIImage> image;        // none: a red pin, which drops in
    std::shared_ptr<UIImage> buttonImage;  // of the callout's button; none: an arrow
};

using MKAnnotations = std::vector<std::shared_ptr<MKAnnotation>>;
