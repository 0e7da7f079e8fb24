// What kind of device the client runs as: one record that everything asks, filled from the command line in
// the window version and by tests.
#pragma once

#include <string>
#include <vector>

#include "platform/base/CGGeometry.h"

/// How the device is held.
enum UIDeviceOrientation {
    UIDeviceOrientationUnknown = 0,
    UIDeviceOrientationPortrait = 1,
    UIDeviceOrientationPortraitUpsideDown = 2,
    UIDeviceOrientationLandscapeLeft = 3,
    UIDeviceOrientationLandscapeRight = 4,
    UIDeviceOrientationFaceUp = 5,
    UIDeviceOrientationFaceDown = 6
};

/// The network that the device has; Machine asks the machine.
enum class DeviceNetwork { Machine, None, WiFi, Other };

struct DeviceRecord {
    bool tablet = false;
    CGSize screen{320, 480};  // points, upright
    int density = 160;        // dots per inch by which pages convert their dp: 160 is 1 dp = 1 point
    double scale = 1;         // pixels of a point
    std::string systemName = "iOS";
    std::string systemVersion = "6.1";
    std::string name = "Kest";
    std::string model = "Phone";
    std::string platform = "ios";  // servers answer differently by these two
    std::string maker = "apple";
    UIDeviceOrientation orientation = UIDeviceOrientationPortrait;
    std::vector<std::string> languages;  // the preferred first, such as "zh-Hans"; empty: the machine's
    std::string region;                  // such as "CN"; empty: the machine's
    std::string timeZone;                // such as "Asia/Shanghai"; empty: the machine's
    std::string carrierName;
    std::string mobileCountryCode;
    std::string mobileNetworkCode;
    DeviceNetwork network = DeviceNetwork::Machine;
    std::string identifier;  // 40 hexadecimal digits; empty: this user's own, kept in a file

    static DeviceRecord phone();
    static DeviceRecord tabletDevice();  // 768 x 1024
    /// The device of this run.
    static DeviceRecord& current();

    /// The preferred language, or the machine's.
    std::vector<std::string> preferredLanguages() const;
    /// The locale of dates and texts, such as "zh_CN".
    std::string locale() const;
};
