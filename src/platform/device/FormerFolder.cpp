#include "platform/device/FormerFolder.h"

#include "platform/device/NSFileManager.h"

namespace {
constexpr std::string_view Mark = ".former_";
}

std::string FormerFolder::pathOf(const std::string& folder) {
    const size_t name = folder.rfind('/') + 1;
    return folder.substr(0, name) + std::string(Mark) + folder.substr(name);
}

void FormerFolder::bringBack(const std::string& parent) {
    for (const std::string& name :
         NSFileManager::contentsOfFolder(parent).value_or(std::vector<std::string>())) {
        if (!name.starts_with(Mark)) continue;
        const std::string former = parent + "/" + name, place = parent + "/" + name.substr(Mark.size());
        NSFileManager::fileExistsAtPath(place) ? NSFileManager::removeItem(former)
                                               : NSFileManager::moveItem(former, place);
    }
}
