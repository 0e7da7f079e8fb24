// The coordinate system "bd09ll", in which pages for Baidu's maps give their places. Within China it is the
// official GCJ-02 with a further shift, about a kilometre off WGS-84; elsewhere it is WGS-84.
#pragma once

#include "platform/location/CLLocation.h"

namespace Bd09 {

CLLocationCoordinate2D fromWgs84(CLLocationCoordinate2D place);
CLLocationCoordinate2D toWgs84(CLLocationCoordinate2D place);

}  // namespace Bd09
