#include "Classes/app/LaunchArguments.h"

#include <cstdio>
#include <filesystem>

#include "Classes/Screens.h"
#include "conn/DeviceActions.h"
#include "kestclient/StartUpFiles.h"
#include "os/global/Global.h"
#include "os/utils/Wipe.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/Language.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/graphics/UIFont.h"
#include "platform/media/PhotoAlbum.h"
#include "view/device/location/MapServices.h"

namespace {

bool isServer(const std::string& address) {
    const auto url = NSURL::URLWithString(address);
    return url && !url->host().empty() && url->port() <= 65535 &&
           (url->scheme() == "http" || url->scheme() == "https");
}

/// As people and other programs write it: what can't stand in an address gets its escapes.
std::optional<NSURL> addressOf(const std::string& text) {
    for (const char* leave : {"%#[]", "#[]"})  // "%" may begin an escape, or stand for itself
        if (auto url = NSURL::URLWithString(NSString::addPercentEscapes(text, NSString::Utf8, {}, leave)))
            return url->scheme().empty() ? std::nullopt : url;
    return std::nullopt;
}

}  // namespace

const char* LaunchArguments::help() {
    return "  --documents DIR         where the client keeps its data (in DIR/Vantro)\n"
           "  --bundle DIR            files that replace or add to the shipped ones\n"
           "  --album DIR             the user's photos, in place of the folder for pictures\n"
           "  --device phone|tablet\n"
           "  --shell menu|desktop    a tablet with a side menu, as usual, or with a desktop of tiles\n"
           "  --lang en|zh            or another language that the client has texts in\n"
           "  --font test             every character 10 wide, lines 20 high\n"
           "  --server http://HOST:PORT\n"
           "  --demos http://HOST:PORT  the server of the demo centre\n"
           "  --maps http://HOST:PORT  the demo server, for tiles, places and routes in this run\n"
           "  --access yes|no         whether apps may use the services of the device, without asking\n"
           "  --zoom N                size of the window: 1 shows a point as a pixel\n"
           "  kest://open/APP/NAME    opens page/NAME.xhtml of an installed app, also with a query,\n"
           "                          such as kest://open/postcards/place?name=sea\n";
}

std::optional<LaunchArguments> LaunchArguments::parse(int argc, char** argv, std::string& error) {
    LaunchArguments result;
    for (int i = 1; i < argc; i++) {
        const std::string name = argv[i];
        if (name == "--help" || name == "-h") return std::nullopt;  // with no other reason
        if (!name.starts_with("-")) {
            result.url = addressOf(name);
            if (result.url) continue;
            error = "This is no address: " + name;
            return std::nullopt;
        }
        const std::string value = i + 1 < argc ? argv[++i] : "";
        bool isRight = !value.empty();
        if (name == "--documents") {
            result.documents = value;
        } else if (name == "--bundle") {
            result.bundle = value;
        } else if (name == "--album") {
            result.album = value;
        } else if (name == "--device") {
            result.tablet = value == "tablet";
            isRight = result.tablet || value == "phone";
        } else if (name == "--shell") {
            result.tablet = true;
            result.desktop = value == "desktop";
            isRight = result.desktop || value == "menu";
        } else if (name == "--lang") {
            result.language = value;
        } else if (name == "--font") {
            result.testFont = isRight = value == "test";
        } else if (name == "--server") {
            result.server = value;
            isRight = isServer(value);
        } else if (name == "--demos") {
            result.demoServer = value;
            isRight = isServer(value);
        } else if (name == "--maps") {
            result.maps = value;
            isRight = isServer(value);
        } else if (name == "--access") {
            result.access = value == "yes";
            isRight = *result.access || value == "no";
        } else if (name == "--zoom") {
            result.zoom = std::atof(value.c_str());
            isRight = result.zoom > 0;
        } else {
            isRight = false;
        }
        const bool isFolder = name == "--bundle" || name == "--album";
        if (isFolder || name == "--device" || name == "--shell" || name == "--lang") {
            result.lasting.push_back(name);
            std::error_code failure;  // the folder that it was started in may be gone
            const std::string whole = isFolder ? std::filesystem::absolute(value, failure).string() : value;
            result.lasting.push_back(whole.empty() ? value : whole);
        }
        if (isRight) continue;
        error = "This can't be understood: " + name + " " + value;
        return std::nullopt;
    }
    if (result.bundle.empty()) result.lasting.clear();  // without a company's files somebody only tries them
    return result;
}

void LaunchArguments::apply() const {
    DeviceRecord& device = DeviceRecord::current();
    if (tablet) device = DeviceRecord::tabletDevice();
    chooseTabletShell(desktop ? TabletShell::Desktop : TabletShell::Menu);
    if (!language.empty()) device.languages = {language == "zh" ? "zh-Hans" : language};
    if (!documents.empty()) NSFileManager::setDocumentsFolder(documents);
    if (!bundle.empty()) NSBundle::mainBundle().setExtraFolder(bundle);
    // The deployment's files may bring the language, and lie on a drive that can't be reached now.
    if (!language.starts_with(Language::spoken()) && !language.empty())
        std::fprintf(stderr, "The client has no texts in this language: %s\n", language.c_str());
    if (!album.empty()) PhotoAlbum::setFolder(album);
    if (testFont) UIFont::useTestFont(true);
    if (access) Utils::setDeviceAccess(*access);
    // The settings are read when the client starts, so they must be in its storage by then.
    for (const auto& [address, isDemoCentre] : {std::pair(server, false), {demoServer, true}}) {
        if (address.empty()) continue;
        Utils::claimStorageRoot();      // while it is empty
        StartUpFiles::mergeSettings();  // a new release's own server gives way to the one asked for
        Global::presetServer(*NSURL::URLWithString(address), isDemoCentre);
    }
    MapServices::useServer(maps);
}
