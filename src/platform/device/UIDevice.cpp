#include "platform/device/UIDevice.h"

#include <sys/random.h>

#include <cstdio>
#include <fstream>

#include "platform/device/DamagedFiles.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/loop/NSNotificationCenter.h"

UIDevice& UIDevice::currentDevice() {
    static UIDevice device;
    return device;
}

UIUserInterfaceIdiom UIDevice::userInterfaceIdiom() const {
    return DeviceRecord::current().tablet ? UIUserInterfaceIdiomPad : UIUserInterfaceIdiomPhone;
}

std::string UIDevice::model() const {
    return DeviceRecord::current().model;
}
std::string UIDevice::systemName() const {
    return DeviceRecord::current().systemName;
}
std::string UIDevice::systemVersion() const {
    return DeviceRecord::current().systemVersion;
}
double UIDevice::systemVersionNumber() const {
    return NSString::doubleValue(systemVersion());
}
UIDeviceOrientation UIDevice::orientation() const {
    return DeviceRecord::current().orientation;
}

void UIDevice::setOrientation(UIDeviceOrientation orientation) {
    if (DeviceRecord::current().orientation == orientation) return;
    DeviceRecord::current().orientation = orientation;
    NSNotificationCenter::defaultCenter().postNotificationName(UIDeviceOrientationDidChangeNotification);
}

std::string UIDevice::uniqueGlobalDeviceIdentifier() const {
    if (!DeviceRecord::current().identifier.empty()) return DeviceRecord::current().identifier;
    const std::string file = NSFileManager::documentsFolder() + "/.device-id";
    const NSData bytes = NSFileManager::readFile(file);
    const std::string known(bytes.view());
    if (known.size() == 40 && known.find_first_not_of("0123456789abcdef") == std::string::npos) return known;
    if (bytes || DamagedFiles::isClosed(file))
        DamagedFiles::setAside(file, "damaged.identity");
    else if (!NSFileManager::isMissing(file))
        return {};  // it is sound, and read the next time

    unsigned char random[20];
    if (getrandom(random, sizeof random, 0) != ssize_t(sizeof random)) return {};
    std::string made;
    for (const unsigned char byte : random) {
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02x", byte);
        made += digits;
    }
    NSFileManager::createFolder(NSFileManager::documentsFolder());
    NSFileManager::writeFile(file, made, FileKind::Secret);
    return made;
}

namespace {
/// A line of the kernel's memory figures, in megabytes.
double memoryFigure(const std::string& name) {
    std::ifstream figures("/proc/meminfo");
    std::string word;
    while (figures >> word) {
        double kilobytes = 0;
        if (word == name && figures >> kilobytes) return kilobytes / 1024;
    }
    return 2147483647.0;  // what callers take as "not known"
}
}  // namespace

double UIDevice::availableMemory() const {
    return memoryFigure("MemAvailable:");
}
double UIDevice::totalMemory() const {
    return memoryFigure("MemTotal:");
}
