// Places on the globe, and what the device knows of its own.
#pragma once

#include "platform/loop/NSDate.h"

/// Degrees; north and east are positive.
struct CLLocationCoordinate2D {
    double latitude = 0;
    double longitude = 0;
    bool operator==(const CLLocationCoordinate2D&) const = default;

    /// Whether it lies on the globe, the poles and the date line included.
    bool isValid() const;
    /// "latitude,longitude" with six decimals, as addresses of map services want it.
    std::string text() const;
};

/// With six decimals, which is a tenth of a metre.
std::string degreesText(double degrees);

/// Metres along the surface.
double metresBetween(CLLocationCoordinate2D from, CLLocationCoordinate2D to);

/// One fix of the device's position, in WGS-84.
struct CLLocation {
    CLLocationCoordinate2D coordinate;
    double altitude = 0;            // metres
    double horizontalAccuracy = 0;  // metres
    double speed = -1;              // metres a second; negative: not known
    NSDate timestamp = NSDate::date();
    NSDate measured = timestamp;  // earlier where the device has stood still since
};
