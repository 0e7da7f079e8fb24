// The local network on which the files are offered. A wired one counts as Wi-Fi.
#pragma once

#include <netinet/in.h>

#include <optional>
#include <string>

struct WifiNetwork {
    std::string SSID;   // its name; empty when the machine doesn't tell
    std::string BSSID;  // what tells it from any other
};

class NetworkController {
  public:
    /// "error" without one.
    static std::string localWifiIPAddress();
    /// None when the device is on another kind of network, or on none.
    static std::optional<WifiNetwork> fetchSSIDInfo();

    /// From four numbers with dots between them.
    static std::optional<sockaddr_in> addressFromString(const std::string& text);
    /// Its first IPv4 address. This and the next two wait for the name service.
    static std::optional<std::string> getIPAddressForHost(const std::string& host);
    /// What this machine's name stands for on the local network.
    static std::optional<std::string> localIPAddress();
    /// Whether the machine has a route to it; nothing is sent to the host.
    static bool hostAvailable(const std::string& host);

    /// In place of the machine's own.
    static void setTestNetwork(std::optional<WifiNetwork> network);
};
