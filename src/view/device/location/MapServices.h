// The web services behind the maps, as the client's settings name them. docs/maps.md lists the keys.
#pragma once

#include "platform/map/TileLayer.h"
#include "view/device/location/Geocoder.h"

namespace MapServices {

/// For this run everything comes from this one server, such as the demo server, whatever the settings say.
/// Empty: the settings hold again.
void useServer(const std::string& address);

/// Without satellite tiles the plain ones are shown.
TileSource tiles(bool satellite);
Geocoder geocoder();
/// Where scripts ask for the postal address of a position, with the access key as the start of its query.
/// Empty without such a service.
std::string addressLookup();

/// The page of the directions service that holds a route as an encoded line; empty without such a service.
std::string routeAddress(CLLocationCoordinate2D from, CLLocationCoordinate2D to);
/// Shows the way by car in the user's browser or map program. Coordinates are WGS-84; without a start that
/// program finds it.
void openNavigation(const std::optional<CLLocationCoordinate2D>& from, CLLocationCoordinate2D to,
                    const std::string& name);
/// The same on the page of the directions service, if there is one.
void openDirectionsPage(CLLocationCoordinate2D from, CLLocationCoordinate2D to);

}  // namespace MapServices
