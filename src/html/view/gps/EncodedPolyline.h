// Routes as directions services write them: in the Encoded Polyline Algorithm Format.
#pragma once

#include <string>
#include <vector>

#include "platform/location/CLLocation.h"

/// The text stands between quotation marks of a script, so its backslashes are doubled. A last point that is
/// cut short is dropped.
std::vector<CLLocationCoordinate2D> decodePolyLine(const std::string& text);
/// The route that a page of directions holds as points:"..."; empty when there is none.
std::vector<CLLocationCoordinate2D> routeInPage(const std::string& page);
