#include "os/files/FileBatch.h"

#include <filesystem>

#include "os/utils/Paths.h"
#include "os/utils/UnfinishedFiles.h"
#include "platform/device/NSFileManager.h"

namespace fs = std::filesystem;

FileBatch::~FileBatch() {
    for (const auto& [copy, name] : copies_) NSFileManager::removeItem(copy);
}

bool FileBatch::copy(const std::string& from, const std::string& to, bool keepsDate) {
    const std::string copy = Utils::unfinishedPath(to);
    std::error_code error;
    if (NSFileManager::copyFile(from, copy) && NSFileManager::copyCompanions(from, copy)) {
        if (keepsDate) fs::last_write_time(copy, fs::last_write_time(from, error), error);
        copies_.emplace_back(copy, to);
        return true;
    }
    NSFileManager::removeItem(copy);
    return false;
}

bool FileBatch::putInPlace() {
    if (copies_.empty()) return true;
    if (copies_.size() == 1) return NSFileManager::putInPlace(copies_[0].first, copies_[0].second);
    if (!NSFileManager::waitForDisk(Utils::rootPath())) return false;
    bool isDone = true;
    for (const auto& [copy, name] : copies_) isDone = NSFileManager::takeName(copy, name) && isDone;
    return NSFileManager::waitForDisk(Utils::rootPath()) && isDone;
}
