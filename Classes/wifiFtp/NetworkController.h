// The local network on which the files are offered. A wired one counts as Wi-Fi.
#pragma once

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
    /// In place of the machine's own.
    static void setTestNetwork(std::optional<WifiNetwork> network);
};
