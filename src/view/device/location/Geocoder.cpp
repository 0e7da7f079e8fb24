#include "view/device/location/Geocoder.h"

#include "os/base/Numbers.h"
#include "os/json/JsonMembers.h"
#include "platform/device/Language.h"
#include "platform/device/NSString.h"
#include "platform/net/HttpRequest.h"

namespace {

constexpr double TimeOut = 15;  // seconds

/// Services name the parts of an address by what they are in that country.
std::string firstOf(const JsonNode* address, std::initializer_list<const char*> labels) {
    for (const char* label : labels)
        if (address && address->find(label)) return memberText(*address, label);
    return {};
}

Placemark placemarkOf(const JsonNode& entry) {
    const JsonNode* address = entry.find("address");
    const std::string whole = memberText(entry, "display_name");
    const std::string name = memberText(entry, "name");
    return {.coordinate = {readDouble(memberText(entry, "lat")), readDouble(memberText(entry, "lon"))},
            .name = name.empty() ? whole.substr(0, whole.find(',')) : name,
            .formattedAddress = whole,
            .country = firstOf(address, {"country"}),
            .administrativeArea = firstOf(address, {"state", "province", "region"}),
            .locality = firstOf(address, {"city", "town", "village", "municipality"}),
            .subLocality = firstOf(address, {"suburb", "city_district", "district"}),
            .thoroughfare = firstOf(address, {"road"})};
}

/// A search answers a list, a reverse one a single place.
Placemarks placemarksOf(const std::string& answer) {
    const auto document = JsonNode::parse("{\"found\":" + answer + "}");
    if (!document) return {};
    const JsonNode& found = document->children.front();
    Placemarks places;
    for (const JsonNode& entry : found.kind == JsonNode::Array ? found.children : document->children) {
        Placemark place = placemarkOf(entry);
        if (entry.find("lat") && entry.find("lon") && place.coordinate.isValid())
            places.push_back(std::move(place));
    }
    return places;
}

void ask(const Geocoder& geocoder, const std::string& question, RunLoop::Target target, Geocoder::Done done) {
    const auto url = NSURL::URLWithString(geocoder.service + question + "&format=jsonv2&addressdetails=1");
    if (geocoder.service.empty() || !url) {
        RunLoop::main().callAfter(0, target, [done] { done({}); });
        return;
    }
    const auto request = HttpRequest::requestWithURL(*url);
    request->addRequestHeader("User-Agent", geocoder.userAgent);
    request->addRequestHeader("Accept-Language", Language::spoken());
    request->setUseCookies(false);
    request->setTimeOutSeconds(TimeOut);
    request->setCompletion(target, [done](HttpRequest& answer) {
        const bool isGood = !answer.error() && answer.responseStatusCode() == 200;
        done(isGood ? placemarksOf(answer.responseString()) : Placemarks());
    });
    request->startAsynchronous();
}

}  // namespace

void Geocoder::search(const std::string& words, int most, RunLoop::Target target, Done done) const {
    const std::string escaped = NSString::addPercentEscapes(words, NSString::Utf8, "&=+#?;");
    ask(*this, "/search?q=" + escaped + "&limit=" + std::to_string(most), target, std::move(done));
}

void Geocoder::reverse(CLLocationCoordinate2D place, RunLoop::Target target, Done done) const {
    ask(*this, "/reverse?lat=" + degreesText(place.latitude) + "&lon=" + degreesText(place.longitude), target,
        std::move(done));
}
