#include "view/device/location/LocationRecords.h"

#include <algorithm>

#include "os/net/Network.h"
#include "platform/device/Battery.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/FileEnd.h"
#include "platform/device/NSFileManager.h"
#include "platform/location/CLLocationManager.h"
#include "view/device/location/LocationJournal.h"

namespace {

constexpr int NoBattery = -100;

// As a property list with an array of dictionaries is written.
constexpr char EntryStart[] = "\t<dict>\n", EntryEnd[] = "\t</dict>\n", ArrayEnd[] = "</array>\n</plist>\n";

std::string path() {
    return LocationJournal::folder() + "location.plist";
}

}  // namespace

PropertyList LocationRecords::entryOf(const CLLocation& fix, NSDate accepted) {
    return PropertyList::dictionary({{"longitude", degreesText(fix.coordinate.longitude)},
                                     {"latitude", degreesText(fix.coordinate.latitude)},
                                     {"address", ""},
                                     {"updatetime", LocationJournal::timeText(accepted)},
                                     {"networktime", LocationJournal::timeText(fix.measured)},
                                     {"gpsstatus", CLLocationManager::locationServicesEnabled() ? 1 : 0},
                                     {"netstatus", Utils::getConnectionType() != ConnectionNone ? 1 : 0},
                                     {"batterystatus", Battery::percent().value_or(NoBattery)}});
}

JsonNode LocationRecords::toJson(const PropertyList& entry) {
    JsonNode object{JsonNode::Object, {}, {}, {}};
    for (const auto& [key, value] : entry.entries()) {
        const JsonNode::Kind kind = value.isNumber() ? JsonNode::Number : JsonNode::Text;
        object.children.push_back({kind, escapeJson(value.text()), escapeJson(key), {}});
    }
    return object;
}

PropertyList::Array LocationRecords::all() {
    // A power cut can take the end of what was added last.
    const NSData bytes = NSFileManager::readFile(path());
    const std::string_view text = bytes.view();
    const size_t lastEntry = text.rfind(EntryEnd);
    if (!text.ends_with(ArrayEnd) && lastEntry != text.npos) {
        const PropertyList whole =
            PropertyList::parse(std::string(text.substr(0, lastEntry)) + EntryEnd + ArrayEnd);
        if (whole.isArray()) return whole.array();
    }
    return DamagedFiles::readArray(path(), "").array();
}

void LocationRecords::append(const PropertyList& entry) {
    const std::string single = PropertyList(PropertyList::Array{entry}).toXml();
    if (FileEnd::replace(path(), ArrayEnd, single.substr(single.find(EntryStart)))) return;
    PropertyList entries = all();
    entries.append(entry);
    NSFileManager::createFolder(LocationJournal::folder());
    entries.write(path());
}

void LocationRecords::remove(const PropertyList::Array& reported) {
    PropertyList::Array left = all();
    // From the end, so that hardly any entry has to move.
    for (auto entry = reported.rbegin(); entry != reported.rend(); ++entry) {
        const auto found = std::find(left.rbegin(), left.rend(), *entry);
        if (found != left.rend()) left.erase(std::prev(found.base()));
    }
    if (left.empty()) {
        NSFileManager::removeItem(path());
    } else {
        PropertyList(std::move(left)).write(path());
    }
}
