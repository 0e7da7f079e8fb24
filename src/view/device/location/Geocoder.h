// From words to places and back, by a web service that speaks Nominatim's protocol.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/location/CLLocation.h"
#include "platform/loop/RunLoop.h"

struct Placemark {
    CLLocationCoordinate2D coordinate;  // WGS-84
    std::string name;
    std::string formattedAddress;
    std::string country;
    std::string administrativeArea;
    std::string locality;  // the town or city
    std::string subLocality;
    std::string thoroughfare;
};

using Placemarks = std::vector<Placemark>;

struct Geocoder {
    std::string service;  // its address without "/search"; empty: nothing is ever found
    std::string userAgent;

    /// Called once by the run loop, the best place first; with none after a failure. Dropped with its target.
    using Done = std::function<void(const Placemarks&)>;
    void search(const std::string& words, int most, RunLoop::Target target, Done done) const;
    void reverse(CLLocationCoordinate2D place, RunLoop::Target target, Done done) const;
};
