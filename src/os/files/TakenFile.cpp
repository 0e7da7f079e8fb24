#include "os/files/TakenFile.h"

#include <filesystem>

#include "os/utils/UnfinishedFiles.h"
#include "platform/device/NSFileManager.h"

namespace fs = std::filesystem;

// A film would keep the user waiting. It gets a second name instead, as nobody writes on in a finished film;
// so does what a full disk has no room for.
static constexpr uint64_t LargestCopy = 16 << 20;

bool Utils::takeFile(const std::string& from, const std::string& to) {
    std::error_code failure;
    const std::string source = fs::canonical(from, failure);  // a link's second name would be another link
    NSFileManager::createFolder(fs::path(to).parent_path());
    const std::string unfinished = unfinishedPath(to);
    const bool isLarge = NSFileManager::fileSize(source).value_or(0) > LargestCopy;
    const auto copy = [&] { return fs::copy_file(source, unfinished, failure); };
    const auto link = [&] {
        NSFileManager::removeItem(unfinished);
        return NSFileManager::linkItem(source, unfinished);
    };
    const bool isTaken = isLarge ? link() || copy() : copy() || link();
    const bool isInPlace = isTaken && NSFileManager::putInPlace(unfinished, to);
    NSFileManager::removeItem(unfinished);  // also when both are names of one file
    return isInPlace;
}
