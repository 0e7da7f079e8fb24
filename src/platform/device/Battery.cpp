#include "platform/device/Battery.h"

#include <algorithm>
#include <fstream>

#include "platform/device/NSFileManager.h"

namespace {

std::optional<int> fed;

std::string firstWord(const std::string& path) {
    std::string word;
    std::ifstream(path) >> word;
    return word;
}

}  // namespace

std::optional<int> Battery::percent() {
    if (fed) return *fed < 0 ? std::nullopt : fed;
    const std::string folder = "/sys/class/power_supply/";
    for (const std::string& name :
         NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>())) {
        const std::string supply = folder + name;
        // The scope "Device" is that of a mouse or a keyboard.
        if (firstWord(supply + "/type") != "Battery" || firstWord(supply + "/scope") == "Device") continue;
        if (int capacity = 0; std::ifstream(supply + "/capacity") >> capacity)
            return std::clamp(capacity, 0, 100);
    }
    return std::nullopt;
}

void Battery::feed(std::optional<int> percent) {
    fed = percent;
}
