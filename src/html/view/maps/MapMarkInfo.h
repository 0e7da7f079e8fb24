// The records in which marks and found places travel between markup, scripts and maps.
#pragma once

#include <string>

#include "platform/location/CLLocation.h"

struct MapMarkInfo {
    std::string id;
    std::string longitude;  // decimal degrees
    std::string latitude;
    std::string name;  // with the city it is looked up when a coordinate is missing
    std::string city;
    std::string description;
    std::string icon;     // in place of the pin
    std::string tipIcon;  // of the callout's button
    std::string tipHref;  // what that button opens in place of a route
    std::string coorType;
    bool isShow = true;  // counts only for the points of a line or polygon

    bool hasCoordinates() const { return !longitude.empty() && !latitude.empty(); }
    bool canBeLookedUp() const { return !name.empty() && !city.empty(); }
    /// Any type but none and "bd09ll" means that.
    bool isWgs84() const { return !coorType.empty() && coorType != "bd09ll"; }
    CLLocationCoordinate2D coordinate() const { return readCoordinate(longitude, latitude); }
    void setCoordinate(CLLocationCoordinate2D place);

    /// In single precision, as pages are used to: "116.40" comes back as "116.400002". What is no number is
    /// 0.
    static CLLocationCoordinate2D readCoordinate(const std::string& longitude, const std::string& latitude);
};

struct AddrInfoValue {
    std::string latitude;
    std::string longitude;
    std::string name;
    std::string address;
    std::string city;
};
