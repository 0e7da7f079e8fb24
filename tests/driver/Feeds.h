// What the device's services see while the driver runs the client. A new service adds a row to the table in
// Feeds.cpp and one to README.md.
#pragma once

#include "os/json/JsonNode.h"

namespace Feeds {

/// Gives the value to the service that its label names; throws a std::string that says what is wrong.
void feed(const JsonNode& value);
/// All services are as a new client finds them.
void reset();

}  // namespace Feeds
