#include "platform/net/Reachability.h"

#include <fstream>
#include <sstream>
#include <string>

#include "platform/device/DeviceRecord.h"

namespace {

constexpr NSTimeInterval lookEvery = 2;

/// Name of the interface that the kernel sends everything to that has no route of its own.
std::string defaultInterface() {
    std::string line, name, destination;
    std::ifstream routes("/proc/net/route");
    std::getline(routes, line);  // titles
    while (std::getline(routes, line))
        if (std::istringstream(line) >> name >> destination && destination == "00000000") return name;
    std::ifstream routes6("/proc/net/ipv6_route");
    while (std::getline(routes6, line)) {
        // The last of ten fields is the name; the first two are an address of zeros with a length of zero.
        if (!line.starts_with(std::string(32, '0') + " 00 ")) continue;
        name = line.substr(line.find_last_of(' ') + 1);
        if (name != "lo") return name;
    }
    return {};
}

bool isMobile(const std::string& interface) {
    for (const char* prefix : {"wwan", "ww", "ppp", "rmnet"})
        if (interface.starts_with(prefix)) return true;
    return false;
}

}  // namespace

NetworkStatus Reachability::currentStatus() {
    switch (DeviceRecord::current().network) {
        case DeviceNetwork::None:
            return NotReachable;
        case DeviceNetwork::WiFi:
            return ReachableViaWiFi;
        case DeviceNetwork::Other:
            return ReachableViaWWAN;
        case DeviceNetwork::Machine:
            break;
    }
    const std::string interface = defaultInterface();
    return interface.empty() ? NotReachable : isMobile(interface) ? ReachableViaWWAN : ReachableViaWiFi;
}

Reachability::~Reachability() {
    stopNotifier();
}

void Reachability::startNotifier(std::function<void(NetworkStatus)> changed) {
    stopNotifier();
    changed_ = std::move(changed);
    last_ = currentStatus();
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
    const NetworkStatus now = currentStatus();
    if (now == last_) return;
    last_ = now;
    const auto changed = changed_;  // the handler may stop the notifier
    if (changed) changed(now);
}
