#include "os/global/Origin.h"

#include "os/global/Global.h"
#include "os/utils/Encodings.h"

namespace {

/// HTTP and HTTPS are two ways to one server.
std::string addressOf(const OaSetInfo& server) {
    const bool isDemoCentre = &server != Global::getGlobal()->getOaSetInfo(true).get();
    return (isDemoCentre ? "demo " : "") + server.ip_->str() + " " + std::to_string(server.port_) + " " +
           std::to_string(server.sslport_);
}

std::string of(const OaSetInfo& server, const std::string& code, const std::string& name,
               const std::string& phone) {
    const std::string text = addressOf(server) + "\n" + code + "\n" + name + "\n" + phone;
    return Utils::md5(newString(text)->toLowerCase())->c_str();
}

/// As the server hears them.
const PropertyList& settingsOf(const OaSetInfo& server) {
    return std::as_const(*Global::getGlobal()).getKESTDictionary(server);
}

std::string of(const OaSetInfo& server) {
    const PropertyList& settings = settingsOf(server);
    return of(server, settings["ec"].text(), settings["name"].text(), settings["phone"].text());
}

}  // namespace

std::string Origin::inForce() {
    return of(*Global::getGlobal()->getOaSetInfo());
}

std::string Origin::ofApp(const JRef<String*>& appId) {
    return of(*Global::getGlobal()->getServerOf(appId));
}

bool Origin::isNobody(const std::string& origin) {
    const OaSetInfo& server = *Global::getGlobal()->getOaSetInfo();
    return origin == of(server, "", "", "") || origin == of(server, settingsOf(server)["ec"].text(), "", "");
}
