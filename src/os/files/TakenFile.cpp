#include "os/files/TakenFile.h"

#include <algorithm>
#include <atomic>
#include <ctime>
#include <filesystem>

#include "os/db/DataBase.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Files.h"
#include "os/utils/PrivateFolder.h"
#include "os/utils/UnfinishedFiles.h"
#include "platform/device/NSFileManager.h"

namespace fs = std::filesystem;

/// Copying a film or an archive would keep the user waiting. They get a second name instead, as nobody writes
/// on in a finished one; so does what a full disk has no room for. Other files may grow, as logs and
/// databases do. Another program may write on in a photo, but the client gives each a file of its own.
static bool needsNoCopy(const std::string& file, bool onlyClientWrites) {
    constexpr uint64_t QuicklyCopied = 16 << 20;
    constexpr std::string_view Kinds[] = {"video", "audio", "zip", "pdf"};
    const std::string extension = Utils::getFileExtByString(newString(file))->str();
    const std::string_view kind = Utils::getFileKind(extension);
    if (kind == "pic") return onlyClientWrites;
    return std::ranges::count(Kinds, kind) > 0 &&
           (onlyClientWrites || NSFileManager::fileSize(file).value_or(0) > QuicklyCopied);
}

/// As long as a page reads an older state, the newest one can't leave the log: the file alone lacks rows.
static bool hasLog(const std::string& file) {
    return NSFileManager::fileSize(file + "-wal").value_or(0) > 0 && DataBase::isPlain(file);
}

static bool copyOrLink(const std::string& from, const std::string& to, bool onlyClientWrites = false) {
    std::error_code failure;
    const std::string source = fs::canonical(from, failure);  // a link's second name would be another link
    NSFileManager::createFolder(fs::path(to).parent_path());
    if (hasLog(source)) return DataBase::copyWhole(source, to);
    if (DataBase::mayBeWritten(source) && DataBase::copyWhole(source, to)) return true;
    const auto copy = [&] { return fs::copy_file(source, to, failure); };
    const auto link = [&] {
        NSFileManager::removeItem(to);
        return NSFileManager::linkItem(source, to);
    };
    return needsNoCopy(source, onlyClientWrites) ? link() || copy() : copy() || link();
}

bool Utils::takeFile(const std::string& from, const std::string& to, bool onlyClientWrites) {
    const auto take = [&] {
        const std::string unfinished = unfinishedPath(to);
        const bool isInPlace =
            copyOrLink(from, unfinished, onlyClientWrites) && NSFileManager::putInPlace(unfinished, to);
        NSFileManager::removeItem(unfinished);  // also when both are names of one file
        return isInPlace;
    };
    return take() || (!NSFileManager::isMissing(from) && take());  // a disk may fail once
}

static std::string folderOfRequests() {
    return Utils::privateFolder() + "/requests";
}

std::shared_ptr<const TakenFile> TakenFile::of(const std::string& file) {
    static std::atomic<int> lastNumber = 0;
    // The preview of a form is known by these names, also after a restart.
    static const std::string run = std::to_string(std::time(nullptr)) + "_";
    const std::shared_ptr<const TakenFile> taken(
        new TakenFile(folderOfRequests() + "/" + run + std::to_string(++lastNumber)));
    if (copyOrLink(file, taken->path)) return taken;
    NSFileManager::removeItem(taken->path);
    return hasLog(file) ? taken : nullptr;
}

TakenFile::~TakenFile() {
    NSFileManager::removeItem(path);
}

void TakenFile::removeAll() {
    NSFileManager::removeItem(folderOfRequests());
}
