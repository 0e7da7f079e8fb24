#include "Classes/wifiFtp/NetworkController.h"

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

void NetworkController::setTestNetwork(std::optional<WifiNetwork> network) {
    testNetwork = std::move(network);
}
