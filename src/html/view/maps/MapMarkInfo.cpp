#include "html/view/maps/MapMarkInfo.h"

#include <cmath>
#include <limits>

#include "os/base/Numbers.h"

static float degreesIn(const std::string& text) {
    const double number = readDegrees(text);
    return std::abs(number) <= std::numeric_limits<float>::max() ? static_cast<float>(number) : 0;
}

void MapMarkInfo::setCoordinate(CLLocationCoordinate2D place) {
    longitude = degreesText(place.longitude);
    latitude = degreesText(place.latitude);
}

CLLocationCoordinate2D MapMarkInfo::readCoordinate(const std::string& longitude,
                                                   const std::string& latitude) {
    return {degreesIn(latitude), degreesIn(longitude)};
}
