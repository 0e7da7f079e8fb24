#include "view/device/location/MapServices.h"

#include "conn/DeviceActions.h"
#include "os/base/Texts.h"
#include "os/crypto/DeploymentKeys.h"
#include "os/global/Global.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "platform/device/Headless.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"

namespace {

constexpr char PublicTiles[] = "https://tile.openstreetmap.org/{z}/{x}/{y}.png";
constexpr char PublicAttribution[] = "© OpenStreetMap contributors";
constexpr char PublicNavigation[] =
    "https://www.openstreetmap.org/directions?engine=fossgis_osrm_car&route={from};{to}";

std::string onlyServer;

std::string setting(const char* key) {
    return Global::getGlobal()->getKESTDictionary()[key].text();
}

/// Positions travel there, so it is "https://" unless the setting says otherwise.
std::string service(std::string address) {
    if (!onlyServer.empty()) return onlyServer + "/map";
    while (address.ends_with('/')) address.pop_back();
    return address.empty() || address.find("://") != std::string::npos ? address : "https://" + address;
}

std::string userAgent() {
    const NSBundle& bundle = NSBundle::mainBundle();
    return "KEST-Client/" + bundle.objectForInfoDictionaryKey("CFBundleVersion") + " (" +
           bundle.bundleIdentifier() + ")";
}

std::string ends(CLLocationCoordinate2D from, CLLocationCoordinate2D to) {
    return "saddr=" + from.text() + "&daddr=" + to.text();
}

}  // namespace

void MapServices::useServer(const std::string& address) {
    onlyServer = address;
}

TileSource MapServices::tiles(bool satellite) {
    // Among the other pictures from the web, tiles age and are cleared with them.
    TileSource source{setting("Map tiles"), setting("Map attribution"), userAgent(),
                      Utils::rootPath() + "/data/webimages"};
    if (!onlyServer.empty()) {
        source.address = onlyServer + (satellite ? "/map/satellite" : "/map/tiles") + "/{z}/{x}/{y}.png";
        source.attribution = NSLocalizedString("map.demo");
    } else if (satellite && !setting("Map satellite tiles").empty()) {
        source.address = setting("Map satellite tiles");
        source.attribution = setting("Map satellite attribution");
    } else if (source.address.empty() &&
               !isHeadless()) {  // the public tiles are for people, not for programs
        source.address = PublicTiles;
        source.attribution = PublicAttribution;
    }
    return source;
}

Geocoder MapServices::geocoder() {
    return {service(setting("Map places")), userAgent()};
}

std::string MapServices::addressLookup() {
    const DeploymentKeys keys = DeploymentKeys::load();
    const std::string host = service(keys.geocodingKey.empty() ? "" : keys.geocodingHost);
    if (host.empty()) return host;
    return host + "/geocoder/v2/?ak=" + Utils::urlEncoding(new ByteStream(keys.geocodingKey.c_str()))->str();
}

std::string MapServices::routeAddress(CLLocationCoordinate2D from, CLLocationCoordinate2D to) {
    const std::string host = service(setting("Map directions"));
    return host.empty() ? host : host + "/maps?output=dragdir&" + ends(from, to);
}

void MapServices::openNavigation(const std::optional<CLLocationCoordinate2D>& from, CLLocationCoordinate2D to,
                                 const std::string& name) {
    std::string address = onlyServer.empty() ? setting("Map navigation")
                                             : onlyServer + "/map/maps?saddr={from}&daddr={to}&name={name}";
    if (address.empty()) address = PublicNavigation;
    address = replaced(replaced(address, "{from}", from ? from->text() : ""), "{to}", to.text());
    Utils::browser(
        newString(replaced(address, "{name}", NSString::addPercentEscapes(name, NSString::Utf8, "&=+#?;/"))));
}

void MapServices::openDirectionsPage(CLLocationCoordinate2D from, CLLocationCoordinate2D to) {
    const std::string host = service(setting("Map directions"));
    if (host.empty()) return openNavigation(from, to, "");
    Utils::browser(newString(host + "/maps?" + ends(from, to)));
}
