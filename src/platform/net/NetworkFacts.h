// What the device knows about its network interfaces.
#pragma once

#include <optional>
#include <string>
#include <vector>

struct NetworkInterface {
    std::string name;
    std::string address;  // IPv4
    bool loopback = false;
    bool wireless = false;
};

namespace NetworkFacts {

/// All that are up and have an address.
std::vector<NetworkInterface> interfaces();
/// The one that plays "en0": the first wireless one, else the first that leads outside.
std::optional<NetworkInterface> mainInterface();
/// Of that interface, such as "0A:1B:2C:3D:4E:5F"; empty when there is none.
std::string hardwareAddress();
/// Name of the Wi-Fi network in use; empty when there is none or the machine doesn't tell.
std::string wifiName();
/// The hardware address of its access point, likewise.
std::string wifiAccessPoint();

}  // namespace NetworkFacts
