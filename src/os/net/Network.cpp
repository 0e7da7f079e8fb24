#include "os/net/Network.h"

#include "platform/net/NetworkFacts.h"
#include "platform/net/Reachability.h"

namespace Utils {

int getConnectionType() {
    switch (Reachability::currentStatus()) {
        case NotReachable:
            return ConnectionNone;
        case ReachableViaWiFi:
            return ConnectionWifi;
        case ReachableViaWWAN:
            return ConnectionOther;
    }
    return ConnectionNone;
}

int getDeviceNetworkState() {
    return getConnectionType() != ConnectionNone;
}

JRef<String*> getDeviceIP() {
    const auto interface = NetworkFacts::mainInterface();
    return newString(interface ? interface->address : std::string());
}

}  // namespace Utils
