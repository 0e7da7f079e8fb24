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

std::string of(const OaSetInfo& server, bool withUser = true) {
    // As the server hears them.
    const PropertyList& settings = std::as_const(*Global::getGlobal()).getKESTDictionary(server);
    std::string text = addressOf(server) + "\n" + settings["ec"].text();
    if (withUser)
        text += "\n" + settings["name"].text() + "\n" + settings["phone"].text();
    else
        text += "\n\n";
    return Utils::md5(newString(text)->toLowerCase())->c_str();
}

}  // namespace

std::string Origin::inForce() {
    return of(*Global::getGlobal()->getOaSetInfo());
}

std::string Origin::ofApp(const JRef<String*>& appId) {
    return of(*Global::getGlobal()->getServerOf(appId));
}

std::string Origin::withoutUser() {
    return of(*Global::getGlobal()->getOaSetInfo(), false);
}
