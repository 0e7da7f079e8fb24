// Whether and how the device is connected.
#pragma once

#include "os/base/String.h"

enum ConnectionType { ConnectionNone = 0, ConnectionWifi = 1, ConnectionOther = 2 };

namespace Utils {

/// A ConnectionType.
int getConnectionType();
/// 1 when there is a network.
int getDeviceNetworkState();
/// The device's own address, dotted; empty without one.
JRef<String*> getDeviceIP();

}  // namespace Utils
