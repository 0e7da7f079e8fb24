#include "platform/device/NSFileManager.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

std::string& chosenDocuments() {
    static std::string folder;
    return folder;
}

bool writeAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t written = ::write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes.remove_prefix(written);
    }
    return true;
}

bool exists(const std::string& path) {
    struct stat info;
    return ::lstat(path.c_str(), &info) == 0;
}

}  // namespace

std::string NSFileManager::documentsFolder() {
    if (!chosenDocuments().empty()) return chosenDocuments();
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    const std::string base = data && *data ? data : std::string(home ? home : "/tmp") + "/.local/share";
    return base + "/kestclient/Documents";
}

void NSFileManager::setDocumentsFolder(const std::string& folder) {
    std::error_code error;
    const fs::path path = fs::absolute(folder, error).lexically_normal();
    chosenDocuments() = folder.empty()        ? ""
                        : path.has_filename() ? path.string()
                                              : path.parent_path().string();
}

std::string NSFileManager::temporaryFolder() {
    std::error_code error;
    const fs::path folder = fs::temp_directory_path(error);
    return error ? "/tmp" : folder.string();
}

bool NSFileManager::fileExistsAtPath(const std::string& path) {
    struct stat info;
    return ::stat(path.c_str(), &info) == 0;
}

bool NSFileManager::isFolder(const std::string& path) {
    struct stat info;
    return ::stat(path.c_str(), &info) == 0 && S_ISDIR(info.st_mode);
}

std::optional<uint64_t> NSFileManager::fileSize(const std::string& path) {
    struct stat info;
    if (::stat(path.c_str(), &info) != 0) return std::nullopt;
    return uint64_t(info.st_size);
}

std::optional<NSDate> NSFileManager::creationDate(const std::string& path) {
    struct statx info;
    if (::statx(AT_FDCWD, path.c_str(), 0, STATX_BTIME | STATX_MTIME, &info) != 0) return std::nullopt;
    const auto& time = info.stx_mask & STATX_BTIME ? info.stx_btime : info.stx_mtime;
    return NSDate(double(time.tv_sec) + time.tv_nsec / 1e9);
}

std::optional<NSDate> NSFileManager::modificationDate(const std::string& path) {
    struct stat info;
    if (::stat(path.c_str(), &info) != 0) return std::nullopt;
    return NSDate(double(info.st_mtim.tv_sec) + info.st_mtim.tv_nsec / 1e9);
}

bool NSFileManager::createFolder(const std::string& path) {
    std::error_code error;
    fs::create_directories(path, error);
    return isFolder(path);
}

std::optional<std::vector<std::string>> NSFileManager::contentsOfFolder(const std::string& path) {
    std::error_code error;
    std::vector<std::string> names;
    fs::directory_iterator entry(path, error);
    if (error) return std::nullopt;
    for (; entry != fs::directory_iterator(); entry.increment(error)) {
        if (error) return std::nullopt;
        names.push_back(entry->path().filename().string());
    }
    std::sort(names.begin(), names.end());
    return names;
}

bool NSFileManager::copyItem(const std::string& from, const std::string& to) {
    if (!exists(from) || exists(to)) return false;
    std::error_code error;
    // A folder copied into itself would never end.
    const std::string target = fs::weakly_canonical(to, error).string();
    if (target.starts_with(fs::weakly_canonical(from, error).string() + "/")) return false;
    fs::copy(from, to, fs::copy_options::recursive | fs::copy_options::copy_symlinks, error);
    if (!error) return true;
    fs::remove_all(to, error);  // half a copy would be taken for a whole one
    return false;
}

bool NSFileManager::moveItem(const std::string& from, const std::string& to) {
    if (!exists(from) || exists(to)) return false;
    if (::rename(from.c_str(), to.c_str()) == 0) return true;
    return errno == EXDEV && copyItem(from, to) && removeItem(from);
}

bool NSFileManager::exchangeItems(const std::string& one, const std::string& other) {
    if (::renameat2(AT_FDCWD, one.c_str(), AT_FDCWD, other.c_str(), RENAME_EXCHANGE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;
    // The disk can't do it in one step.
    const std::string aside = one + ".exchanged";
    if (::rename(other.c_str(), aside.c_str()) != 0) return false;
    if (::rename(one.c_str(), other.c_str()) == 0) return ::rename(aside.c_str(), one.c_str()) == 0;
    ::rename(aside.c_str(), other.c_str());
    return false;
}

bool NSFileManager::removeItem(const std::string& path) {
    std::error_code error;
    const auto removed = fs::remove_all(path, error);
    return !error && removed > 0;
}

bool NSFileManager::linkItem(const std::string& from, const std::string& to) {
    return ::link(from.c_str(), to.c_str()) == 0;
}

NSData NSFileManager::readFile(const std::string& path) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    struct stat info;
    const bool readable = ::fstat(file, &info) == 0 && !S_ISDIR(info.st_mode);
    std::string bytes;
    bool complete = readable;
    if (readable) bytes.reserve(info.st_size + 1);
    char piece[65536];
    while (readable) {
        const ssize_t got = ::read(file, piece, sizeof piece);
        if (got < 0 && errno == EINTR) continue;
        if (got < 0) complete = false;
        if (got <= 0) break;
        bytes.append(piece, got);
    }
    ::close(file);
    return complete ? NSData(std::move(bytes)) : NSData();
}

bool NSFileManager::writeFile(const std::string& path, std::string_view bytes) {
    struct stat old;
    const mode_t mode = ::stat(path.c_str(), &old) == 0 ? old.st_mode & 0777 : 0;
    std::string fresh = path + ".~XXXXXX";
    const int file = ::mkostemp(fresh.data(), O_CLOEXEC);
    if (file < 0) return false;
    const mode_t mask = ::umask(0);
    ::umask(mask);
    bool done = writeAll(file, bytes) && ::fchmod(file, mode ? mode : 0666 & ~mask) == 0;
    done = ::close(file) == 0 && done;
    if (done && ::rename(fresh.c_str(), path.c_str()) == 0) return true;
    ::unlink(fresh.c_str());
    return false;
}

bool NSFileManager::appendToFile(const std::string& path, std::string_view bytes) {
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
    if (file < 0) return false;
    const bool written = writeAll(file, bytes);
    return ::close(file) == 0 && written;
}
