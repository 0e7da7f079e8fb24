#include "platform/net/NetworkFacts.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

// After the socket headers, which it needs.
#include <linux/wireless.h>

#include <algorithm>
#include <fstream>

#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"

std::vector<NetworkInterface> NetworkFacts::interfaces() {
    std::vector<NetworkInterface> result;
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return result;
    for (const ifaddrs* entry = first; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || !(entry->ifa_flags & IFF_UP))
            continue;
        char text[INET_ADDRSTRLEN] = "";
        inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(entry->ifa_addr)->sin_addr, text,
                  sizeof text);
        const std::string name = entry->ifa_name;
        result.push_back({name, text, (entry->ifa_flags & IFF_LOOPBACK) != 0,
                          NSFileManager::fileExistsAtPath("/sys/class/net/" + name + "/wireless")});
    }
    freeifaddrs(first);
    return result;
}

std::optional<NetworkInterface> NetworkFacts::mainInterface() {
    const std::vector<NetworkInterface> all = interfaces();
    const auto find = [&](auto fits) { return std::find_if(all.begin(), all.end(), fits); };
    auto found = find([](const NetworkInterface& entry) { return entry.wireless; });
    if (found == all.end()) found = find([](const NetworkInterface& entry) { return !entry.loopback; });
    return found == all.end() ? std::nullopt : std::optional(*found);
}

std::string NetworkFacts::hardwareAddress() {
    std::string address;
    if (const auto main = mainInterface())
        std::ifstream("/sys/class/net/" + main->name + "/address") >> address;
    return NSString::uppercase(address);
}

/// False without a wireless interface, or when it doesn't answer.
static bool askWireless(unsigned long question, iwreq& request) {
    const auto wireless = NetworkFacts::mainInterface();
    if (!wireless || !wireless->wireless) return false;
    wireless->name.copy(request.ifr_name, IFNAMSIZ - 1);
    const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const bool told = socket >= 0 && ioctl(socket, question, &request) == 0;
    if (socket >= 0) close(socket);
    return told;
}

std::string NetworkFacts::wifiName() {
    char name[IW_ESSID_MAX_SIZE + 1] = "";
    iwreq request{};
    request.u.essid.pointer = name;
    request.u.essid.length = sizeof name - 1;
    return askWireless(SIOCGIWESSID, request) ? name : "";
}

std::string NetworkFacts::wifiAccessPoint() {
    iwreq request{};
    if (!askWireless(SIOCGIWAP, request)) return {};
    const auto* bytes = reinterpret_cast<const unsigned char*>(request.u.ap_addr.sa_data);
    char text[18];
    std::snprintf(text, sizeof text, "%02X:%02X:%02X:%02X:%02X:%02X", bytes[0], bytes[1], bytes[2], bytes[3],
                  bytes[4], bytes[5]);
    return text;
}
