#include "os/global/Origin.h"

#include <map>

#include "os/global/Global.h"
#include "os/utils/Encodings.h"
#include "platform/device/NSUserDefaults.h"
#include "platform/loop/Moment.h"

namespace {

constexpr char RenewalsKey[] = "CACHES RENEWED";  // how often

/// First details that their server hasn't accepted yet.
struct Unaccepted {
    std::string nobody;  // without any details there
    Moment since;
};

/// Who corrects them does so soon: who comes later with others may well be another user, also when the server
/// has let the first one in since.
constexpr double TimeToCorrect = 600;  // seconds
std::map<std::string, Unaccepted> unaccepted;

/// The port for HTTPS with which this client has first known the server; it may be another one by now.
std::string firstHttpsPort(const std::string& server, const std::string& now) {
    NSUserDefaults& notes = NSUserDefaults::standardUserDefaults();
    const std::string key = "HTTPS PORT OF " + newString(server)->toLowerCase()->str();
    const std::string first = notes.stringForKey(key);
    if (!first.empty()) return first;
    notes.setObject(now, key);
    return now;
}

/// Its host and its plain port tell a server from others. The port for HTTPS is in the marks that devices
/// have kept from the beginning, and so stays in them as it was.
std::string addressOf(const OaSetInfo& server) {
    const bool isDemoCentre = &server != Global::getGlobal()->getOaSetInfo(true).get();
    const std::string address =
        (isDemoCentre ? "demo " : "") + server.ip_->str() + " " + std::to_string(server.port_);
    return address + " " + firstHttpsPort(address, std::to_string(server.sslport_));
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

std::string ofNobody() {
    return of(*Global::getGlobal()->getOaSetInfo(), "", "", "");
}

}  // namespace

void Origin::know(const std::string& host, const std::string& port, const std::string& httpsPort) {
    firstHttpsPort(host + " " + port, httpsPort);
}

std::string Origin::inForce() {
    return of(*Global::getGlobal()->getOaSetInfo());
}

std::string Origin::ofApp(const JRef<String*>& appId) {
    return of(*Global::getGlobal()->getServerOf(appId)) +
           NSUserDefaults::standardUserDefaults().stringForKey(RenewalsKey);
}

void Origin::renewCaches() {
    NSUserDefaults& notes = NSUserDefaults::standardUserDefaults();
    notes.setObject(notes.objectForKey(RenewalsKey).integer() + 1, RenewalsKey);
}

bool Origin::isNobody(const std::string& origin) {
    const OaSetInfo& server = *Global::getGlobal()->getOaSetInfo();
    const auto first = unaccepted.find(origin);
    return origin == ofNobody() || origin == of(server, settingsOf(server)["ec"].text(), "", "") ||
           (first != unaccepted.end() && first->second.nobody == ofNobody() &&
            first->second.since.ago() < TimeToCorrect);
}

bool Origin::isContinued(const std::string& origin, const std::string& code) {
    const OaSetInfo& server = *Global::getGlobal()->getOaSetInfo();
    const PropertyList& settings = settingsOf(server);
    return isNobody(origin) || origin == of(server, code, settings["name"].text(), settings["phone"].text());
}

void Origin::setAccepted(bool isAccepted) {
    if (isAccepted)
        unaccepted.erase(inForce());
    else
        unaccepted[inForce()] = {ofNobody(), Moment()};
}
