#include "conn/HTTPLinker.h"
#include "os/crypto/Base64.h"
#include "os/global/Global.h"
#include "os/net/Address.h"
#include "os/utils/Sizes.h"
#include "platform/device/Language.h"
#include "platform/device/UIDevice.h"
#include "platform/device/UIScreen.h"

namespace {

/// Names may be written in any script, so they travel in Base64, under an old and a new name.
void addEncoded(HttpRequest& request, const std::string& name, const std::string& value) {
    if (value.empty()) {
        request.addRequestHeader(name, "");
        return;
    }
    request.addRequestHeader("$" + name, Base64::encode(value));
    request.addRequestHeader("enc" + name, Base64::encode(value));
}

}  // namespace

void addDefaultHeadersToRequest(HttpRequest& request, const OaSetInfo& server) {
    Global& global = *Global::getGlobal();
    const PropertyList& settings = std::as_const(global).getKESTDictionary(server);
    const UIDevice& device = UIDevice::currentDevice();
    const UIScreen& screen = UIScreen::mainScreen();
    const auto add = [&request](const char* name, const std::string& value) {
        if (isHeaderText(value)) request.addRequestHeader(name, value);
    };

    addEncoded(request, "name", settings["name"].text());
    addEncoded(request, "ec", settings["ec"].text());
    add("User-Agent", "KEST-Client");
    add("os", cText(global.getOSIDByKEST()));
    add("osversion", device.systemVersion());
    add("Accept-Language", Language::tag());
    add("esn", cText(global.getESN()));
    add("imsi", cText(global.getIMSI()));
    add("pin", cText(global.getDeviceToken()));
    add("platformid", settings["Vantro platformid"].text());
    if (device.macAddress() != "02:00:00:00:00:00") add("mac", device.macAddress());
    add("dpi", screen.scale() >= 2 ? "xhdpi" : cText(Utils::dpiToString(global.getDPI())));
    add("devicetype", "phone");
    add("msisdn", settings["phone"].text());
    add("screenwidth", std::to_string(int(screen.bounds().size.width * screen.scale())));
    add("screenheight", std::to_string(int(screen.bounds().size.height * screen.scale())));
    add("clientid", cText(server.clientid_));
    add("clientversion", cText(global.getVersion()));
}
