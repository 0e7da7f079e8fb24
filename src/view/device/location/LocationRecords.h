// The positions that the location task has collected and not yet reported, in a file that outlasts the
// client.
#pragma once

#include "os/json/JsonNode.h"
#include "platform/device/PropertyList.h"
#include "platform/location/CLLocation.h"

namespace LocationRecords {

/// A fix, when it was accepted, and the state of the device now.
PropertyList entryOf(const CLLocation& fix, NSDate accepted);
JsonNode toJson(const PropertyList& entry);

/// In the order of recording.
PropertyList::Array all();
void append(const PropertyList& entry);
/// Entries that have come meanwhile stay. The file goes with its last entry.
void remove(const PropertyList::Array& reported);

}  // namespace LocationRecords
