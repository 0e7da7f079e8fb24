#include "Classes/wifiFtp/NetworkController.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <unistd.h>

#include <climits>

#include "os/base/Logger.h"
#include "os/net/Network.h"
#include "platform/device/NSBundle.h"
#include "platform/net/NetworkFacts.h"

static std::optional<WifiNetwork> testNetwork;

std::string NetworkController::localWifiIPAddress() {
    const auto interface = NetworkFacts::mainInterface();
    return interface ? interface->address : "error";
}

std::optional<WifiNetwork> NetworkController::fetchSSIDInfo() {
    if (Utils::getConnectionType() != ConnectionWifi) return {};
    if (testNetwork) return testNetwork;
    const auto interface = NetworkFacts::mainInterface();
    if (!interface) return WifiNetwork();
    // Without an access point to go by, another address means another network.
    const std::string accessPoint = NetworkFacts::wifiAccessPoint();
    return WifiNetwork{interface->wireless ? NetworkFacts::wifiName() : NSLocalizedString("ftp.wired"),
                       accessPoint.empty() ? interface->address : accessPoint};
}

std::optional<sockaddr_in> NetworkController::addressFromString(const std::string& text) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    if (inet_pton(AF_INET, text.c_str(), &address.sin_addr) != 1) return {};
    return address;
}

std::optional<std::string> NetworkController::getIPAddressForHost(const std::string& host) {
    addrinfo hints{}, *found = nullptr;
    hints.ai_family = AF_INET;
    if (host.empty() || getaddrinfo(host.c_str(), nullptr, &hints, &found) != 0) return {};
    char text[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr, text, sizeof text);
    freeaddrinfo(found);
    return text;
}

std::optional<std::string> NetworkController::localIPAddress() {
    char name[HOST_NAME_MAX + 1] = "";
    if (gethostname(name, sizeof name - 1) != 0) return {};
    return getIPAddressForHost(std::string(name) + ".local");
}

bool NetworkController::hostAvailable(const std::string& host) {
    const auto address = addressFromString(getIPAddressForHost(host).value_or(""));
    if (!address) {
        KEST_LOG(LogError, "The host %s has no address", host.c_str());
        return false;
    }
    // Connecting a datagram socket only looks the route up.
    const int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (probe < 0) {
        KEST_LOG(LogError, "The route to %s can't be looked up", host.c_str());
        return false;
    }
    const bool hasRoute = connect(probe, reinterpret_cast<const sockaddr*>(&*address), sizeof *address) == 0;
    close(probe);
    return hasRoute;
}

void NetworkController::setTestNetwork(std::optional<WifiNetwork> network) {
    testNetwork = std::move(network);
}
