#include "platform/net/Reachability.h"

#include <algorithm>
#include <fstream>
#include <sstream>
#include <string>

#include "platform/device/DeviceRecord.h"
#include "platform/device/NSFileManager.h"
#include "platform/net/NetworkFacts.h"

namespace {

constexpr NSTimeInterval lookEvery = 2;

/// A plugged-in card with an address that somebody has given it; virtual ones are there without any network.
bool isCardInUse(const NetworkInterface& interface) {
    const std::string facts = "/sys/class/net/" + interface.name;
    char carrier = '0';
    std::ifstream(facts + "/carrier") >> carrier;
    return carrier == '1' && NSFileManager::fileExistsAtPath(facts + "/device") &&
           !interface.address.starts_with("169.254.");
}

/// Name of the interface that the kernel sends everything to that has no route of its own, and what tells one
/// network there from the next. A closed network leads nowhere else, but the company's servers may lie in it:
/// there it is the first card.
std::string usedNetwork() {
    std::string line, name, destination, gateway;
    std::ifstream routes("/proc/net/route");
    std::getline(routes, line);  // titles
    while (std::getline(routes, line))
        if (std::istringstream(line) >> name >> destination >> gateway && destination == "00000000")
            return name + " " + gateway;
    std::ifstream routes6("/proc/net/ipv6_route");
    while (std::getline(routes6, line)) {
        // The last of ten fields is the name; the first two are an address of zeros with a length of zero.
        if (!line.starts_with(std::string(32, '0') + " 00 ")) continue;
        name = line.substr(line.find_last_of(' ') + 1);
        if (name != "lo") return name;
    }
    const std::vector<NetworkInterface> all = NetworkFacts::interfaces();
    const auto card = std::ranges::find_if(all, isCardInUse);
    return card == all.end() ? std::string() : card->name + " " + card->address;
}

bool isMobile(const std::string& network) {
    for (const char* prefix : {"wwan", "ww", "ppp", "rmnet"})
        if (network.starts_with(prefix)) return true;
    return false;
}

}  // namespace

std::pair<NetworkStatus, std::string> Reachability::current() {
    switch (DeviceRecord::current().network) {
        case DeviceNetwork::None:
            return {NotReachable, ""};
        case DeviceNetwork::WiFi:
            return {ReachableViaWiFi, ""};
        case DeviceNetwork::Other:
            return {ReachableViaWWAN, ""};
        case DeviceNetwork::Machine:
            break;
    }
    const std::string network = usedNetwork();
    return {network.empty()     ? NotReachable
            : isMobile(network) ? ReachableViaWWAN
                                : ReachableViaWiFi,
            network};
}

NetworkStatus Reachability::currentStatus() {
    return current().first;
}

Reachability::~Reachability() {
    stopNotifier();
}

void Reachability::startNotifier(std::function<void(NetworkStatus)> changed) {
    stopNotifier();
    changed_ = std::move(changed);
    last_ = current();
    lookOften();
}

void Reachability::stopNotifier() {
    RunLoop::main().cancelCallsFor(this);
    changed_ = nullptr;
}

void Reachability::lookOften() {
    RunLoop::main().callAfter(lookEvery, this, [this] {
        lookOften();
        look();
    });
}

void Reachability::look() {
    const auto now = current();
    if (std::exchange(last_, now) == now) return;
    const auto changed = changed_;  // the handler may stop the notifier
    if (changed) changed(now.first);
}
