#include "os/files/TakenFile.h"

#include <filesystem>

#include "platform/device/NSFileManager.h"

namespace fs = std::filesystem;

// A film would keep the user waiting. It gets a second name instead, as nobody writes on in a finished film.
static constexpr uint64_t LargestCopy = 16 << 20;

bool Utils::takeFile(const std::string& from, const std::string& to) {
    std::error_code failure;
    const std::string source = fs::canonical(from, failure);  // a link's second name would be another link
    const std::string unfinished = to + ".part";
    NSFileManager::createFolder(fs::path(to).parent_path());
    NSFileManager::removeItem(unfinished);
    const bool isLarge = NSFileManager::fileSize(source).value_or(0) > LargestCopy;
    const bool isTaken = (isLarge && NSFileManager::linkItem(source, unfinished)) ||
                         fs::copy_file(source, unfinished, failure);
    const bool isInPlace = isTaken && NSFileManager::putInPlace(unfinished, to);
    NSFileManager::removeItem(unfinished);  // also when both are names of one file
    return isInPlace;
}
