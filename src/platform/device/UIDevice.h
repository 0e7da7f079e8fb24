// The device as the client asks about it: kind, system version, how it is held, its stable id.
#pragma once

#include <cstdint>
#include <string>

#include "platform/device/DeviceRecord.h"

enum UIUserInterfaceIdiom { UIUserInterfaceIdiomPhone = 0, UIUserInterfaceIdiomPad = 1 };

class UIDevice {
  public:
    static UIDevice& currentDevice();

    UIUserInterfaceIdiom userInterfaceIdiom() const;
    std::string model() const;
    std::string systemName() const;
    std::string systemVersion() const;
    /// The version's leading number, such as 6.1.
    double systemVersionNumber() const;

    UIDeviceOrientation orientation() const;
    /// Turns the device and posts UIDeviceOrientationDidChangeNotification when that changes anything.
    void setOrientation(UIDeviceOrientation orientation);

    /// 40 hexadecimal digits that stay the same for this user on this machine.
    std::string uniqueGlobalDeviceIdentifier() const;
    /// The system doesn't tell it: always 02:00:00:00:00:00.
    std::string macAddress() const { return "02:00:00:00:00:00"; }
    /// Megabytes.
    double availableMemory() const;
    double totalMemory() const;
    bool isJailbroken() const { return false; }
};
