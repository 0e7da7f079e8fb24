// The services behind the maps, below "/map/": tiles of an endless made-up town, places, and routes.
#pragma once

#include "Exchange.h"

namespace standin {

/// `places` is the content of the folder's places.txt.
Answer mapAnswer(const Request& request, const std::string& places);

/// A PNG picture of 256 by 256 pixels.
std::string drawTile(int zoom, long x, long y, bool satellite);

}  // namespace standin
