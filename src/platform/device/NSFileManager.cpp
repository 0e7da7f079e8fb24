#include "platform/device/NSFileManager.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <functional>

#include "platform/device/DamagedFiles.h"
#include "platform/device/FolderLock.h"
#include "platform/device/FormerFolder.h"
#include "platform/device/JournalEndings.h"

namespace fs = std::filesystem;

namespace {

/// Services of the system run without "HOME". What lies in "/tmp" is gone after the machine's next start.
std::string homeFolder() {
    const char* const home = std::getenv("HOME");
    if (home && *home) return home;
    // Looked up once: workers ask, too, and each look-up writes to where the last one's answer stands.
    static const auto& own = *new std::string([] {
        const passwd* const user = ::getpwuid(::geteuid());
        return user ? user->pw_dir : "/tmp";
    }());
    return own;
}

std::string& chosenDocuments() {
    static auto* folder = new std::string;  // workers may still ask for it while the program ends
    return *folder;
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

/// Whether the call that has just failed has found that nothing lies there, or nothing can.
bool foundNothing() {
    return errno == ENOENT || errno == ENOTDIR || errno == ENAMETOOLONG || errno == ELOOP;
}

/// With "stat" or "lstat". A disk may fail once.
bool look(int (*ask)(const char*, struct stat*), const std::string& path, struct stat& info) {
    return ask(path.c_str(), &info) == 0 || (!foundNothing() && ask(path.c_str(), &info) == 0);
}

bool exists(const std::string& path) {
    struct stat info;
    return look(::lstat, path, info);
}

bool isGone(const std::string& path) {
    return !exists(path) && foundNothing();
}

std::string folderOf(const std::string& path) {
    const size_t slash = path.rfind('/');
    return slash == std::string::npos ? "." : path.substr(0, std::max<size_t>(slash, 1));
}

/// Waits until the file's contents, or the names in the folder, are on the disk.
bool reachesDisk(const std::string& path) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    const bool done = file >= 0 && ::fsync(file) == 0;
    if (file >= 0) ::close(file);
    return done;
}

/// Of new files. Asked for once, as asking changes the whole process for a moment.
mode_t usualRights() {
    static const mode_t rights = [] {
        const mode_t mask = ::umask(077);
        ::umask(mask);
        return 0666 & ~mask;
    }();
    return rights;
}

bool areOnOneDisk(const std::string& first, const std::string& second) {
    struct stat one, other;
    return ::stat(folderOf(first).c_str(), &one) == 0 && ::stat(folderOf(second).c_str(), &other) == 0 &&
           one.st_dev == other.st_dev;
}

/// What SQLite keeps beside a database goes where the file goes: the log, in which its newest changes may
/// stand, with its index, or else the journal, by which it takes back half a change after a crash. Each
/// begins in its own way.
constexpr char Index[] = "-shm";
constexpr std::pair<const char*, std::string_view> Companions[] = {
    {Index, "\x18\xe2\x2d"}, {"-wal", "\x37\x7f\x06"}, {"-journal", JournalStart}};

/// The endings of those that lie beside the file.
std::vector<const char*> companionsOf(const std::string& path) {
    std::vector<const char*> endings;
    for (const auto& [ending, beginning] : Companions) {
        const int file = ::open((path + ending).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
        char bytes[8] = {};
        const ssize_t length = file < 0 ? -1 : ::read(file, bytes, sizeof bytes);
        const bool isInDoubt = length < 0 && !foundNothing() && errno != EISDIR;
        if (file >= 0) ::close(file);
        // Whoever has the database open goes on in its log and index, also when the log is empty. If they
        // stayed behind, the next database of that name would share them, and both would lose rows.
        const bool isEmptyLog = length == 0 && !endings.empty();
        if (isInDoubt || isEmptyLog ||
            (length > 0 && std::string_view(bytes, sizeof bytes).starts_with(beginning)))
            endings.push_back(ending);
    }
    return endings;
}
void removeCompanionsOf(const std::string& path) {
    for (const char* ending : companionsOf(path)) {
        const std::string companion = path + ending;
        if (::unlink(companion.c_str()) != 0) ::unlink(companion.c_str());  // a disk may fail once
    }
}
bool rename(const std::string& from, const std::string& to) {
    const auto isDone = [&] { return ::rename(from.c_str(), to.c_str()) == 0; };
    return isDone() || isDone();
}
/// Like the file itself, which is renamed in between.
void moveCompanions(const std::vector<const char*>& endings, const std::string& from, const std::string& to) {
    for (const char* ending : endings) rename(from + ending, to + ending);
}

constexpr size_t LargePiece = 64 << 10;  // bytes
constexpr char HalfFile[] = ".~XXXXXX";
constexpr size_t LongestName = 255;  // bytes; a disk takes no longer one

/// Where something is written before it takes its place. The ending has the length of HalfFile.
std::string besideName(const std::string& path, const char* ending) {
    return path.substr(0, path.rfind('/') + 1 + LongestName - (sizeof HalfFile - 1)) + ending;
}

ino_t numberOf(const std::string& name, const NSFileManager::Files& files) {
    const auto found = files.find(name);
    return found == files.end() ? 0 : found->second;
}

/// The file whose changes SQLite notes in this one; empty for others.
std::string databaseOf(const std::string& name) {
    for (const std::string_view ending : JournalEndings)
        if (name.ends_with(ending)) return name.substr(0, name.size() - ending.size());
    return {};
}

bool exchange(const std::string& finished, const std::string& folder) {
    if (::renameat2(AT_FDCWD, finished.c_str(), AT_FDCWD, folder.c_str(), RENAME_EXCHANGE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;
    // The disk can't do it in one step.
    const std::string aside = FormerFolder::pathOf(folder);
    if (::rename(folder.c_str(), aside.c_str()) != 0) return false;
    if (::rename(finished.c_str(), folder.c_str()) != 0) {
        ::rename(aside.c_str(), folder.c_str());
        return false;
    }
    ::rename(aside.c_str(), finished.c_str());
    return true;
}

/// The files of the finished folder, without the old ones that somebody has removed from the present folder.
std::optional<NSFileManager::Files> withoutRemoved(const std::string& finished, const std::string& folder,
                                                   const NSFileManager::Files& old) {
    std::optional<NSFileManager::Files> next = NSFileManager::filesBelow(finished);
    if (!next) return next;
    for (const auto& [name, number] : old) {
        if (numberOf(name, *next) != number || !isGone(folder + "/" + name)) continue;
        ::unlink((finished + "/" + name).c_str());
        next->erase(name);
        // A folder that has gone with its files.
        for (std::string above = folderOf(name);
             isGone(folder + "/" + above) && ::rmdir((finished + "/" + above).c_str()) == 0;)
            above = folderOf(above);
    }
    return next;
}

/// A file from another disk: what lies in its place stays until the new one is whole beside it.
bool bringOver(const std::string& finished, const std::string& path) {
    if (areOnOneDisk(finished, path) || NSFileManager::isFolder(finished)) return false;
    const std::string copy = besideName(path, ".~placed");
    NSFileManager::removeItem(copy);  // of a client that was killed
    const bool isPlaced = NSFileManager::copyItem(finished, copy) && NSFileManager::takeName(copy, path);
    NSFileManager::removeItem(isPlaced ? finished : copy);
    return isPlaced;
}

/// Another name for the file, in place of the one that lies there.
bool linkOver(const std::string& from, const std::string& to) {
    const std::string fresh = besideName(to, ".~linked");
    return ::link(from.c_str(), fresh.c_str()) == 0 && ::rename(fresh.c_str(), to.c_str()) == 0;
}

/// Brings what has been written into the former folder since its old files were noted, except under names
/// that the next one has brought itself. Both lists then hold it. False when it can't be found.
bool takeWritten(const std::string& former, const std::string& next, NSFileManager::Files& old,
                 NSFileManager::Files& now, const std::function<bool(std::string, std::string)>& bring) {
    const std::optional<NSFileManager::Files> last = NSFileManager::filesBelow(former);
    if (!last) return false;
    for (const auto& [name, number] : *last) {
        if (number == numberOf(name, old) || numberOf(name, now) != numberOf(name, old)) continue;
        // Beside another database it would spoil that one. The database itself comes first.
        const std::string database = databaseOf(name);
        if (!database.empty() && numberOf(database, now) != numberOf(database, *last)) continue;
        if (NSFileManager::isHalf(name)) continue;
        NSFileManager::createFolder(folderOf(next + "/" + name));
        if (bring(former + "/" + name, next + "/" + name)) now[name] = old[name] = number;
    }
    return true;
}

/// Nil, with the reason in `errno`, when that fails.
NSData readOnce(const std::string& path) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    struct stat info;
    std::string bytes;
    if (::fstat(file, &info) == 0) bytes.reserve(info.st_size + 1);
    char piece[65536];
    ssize_t got;
    while ((got = ::read(file, piece, sizeof piece)) > 0 || (got < 0 && errno == EINTR))
        if (got > 0) bytes.append(piece, got);
    const int fault = errno;
    ::close(file);
    if (got == 0) return NSData(std::move(bytes));
    errno = fault;
    return {};
}

}  // namespace

std::string NSFileManager::documentsFolder() {
    if (!chosenDocuments().empty()) return chosenDocuments();
    const char* data = std::getenv("XDG_DATA_HOME");
    const std::string base = data && *data ? data : homeFolder() + "/.local/share";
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
    return look(::stat, path, info);
}

NSFileManager::Kind NSFileManager::kindOf(const std::string& path) {
    struct stat info;
    if (look(::stat, path, info)) return S_ISDIR(info.st_mode) ? Kind::Folder : Kind::File;
    return foundNothing() ? Kind::None : Kind::Unknown;
}

bool NSFileManager::isFolder(const std::string& path) {
    return kindOf(path) == Kind::Folder;
}

std::optional<uint64_t> NSFileManager::fileSize(const std::string& path) {
    struct stat info;
    if (!look(::stat, path, info)) return std::nullopt;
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
    if (!look(::stat, path, info)) return std::nullopt;
    return NSDate(double(info.st_mtim.tv_sec) + info.st_mtim.tv_nsec / 1e9);
}

std::string NSFileManager::stateOf(const std::string& path) {
    struct stat info;
    if (!look(::stat, path, info)) return {};
    std::string state;
    for (const auto part : {int64_t(info.st_ino), int64_t(info.st_size), int64_t(info.st_mtim.tv_sec),
                            int64_t(info.st_mtim.tv_nsec)})
        state += std::to_string(part) + " ";
    return state;
}

bool NSFileManager::createFolder(const std::string& path) {
    std::error_code error;
    fs::create_directories(path, error);
    return isFolder(path);
}

std::optional<std::vector<std::string>> NSFileManager::contentsOfFolder(const std::string& path) {
    const auto list = [&path]() -> std::optional<std::vector<std::string>> {
        std::error_code error;
        std::vector<std::string> names;
        fs::directory_iterator entry(path, error);
        for (; !error && entry != fs::directory_iterator(); entry.increment(error))
            names.push_back(entry->path().filename().string());
        if (error) return std::nullopt;
        std::sort(names.begin(), names.end());
        return names;
    };
    const auto names = list();
    return names || !isFolder(path) ? names : list();  // a disk may fail once
}

bool NSFileManager::copyFile(const std::string& from, const std::string& to) {
    std::error_code error;
    if (!fs::copy_file(from, to, error)) return false;
    fs::permissions(to, fs::perms::owner_write, fs::perm_options::add, error);
    return true;
}

bool NSFileManager::copyItem(const std::string& from, const std::string& to) {
    if (!exists(from) || !isGone(to)) return false;
    std::error_code error;
    // A folder copied into itself would never end.
    const std::string target = fs::weakly_canonical(to, error).string();
    if (target.starts_with(fs::weakly_canonical(from, error).string() + "/")) return false;
    const FolderLock whole(FolderLock::ToWrite);
    const std::string copy = besideName(to, ".~copied");  // half a copy would be taken for a whole one
    fs::remove_all(copy, error);
    fs::copy(from, copy, fs::copy_options::recursive | fs::copy_options::copy_symlinks, error);
    if (!error && copyCompanions(from, copy) && putInPlace(copy, to)) return true;
    removeCompanionsOf(copy);
    fs::remove_all(copy, error);
    return false;
}

bool NSFileManager::copyCompanions(const std::string& from, const std::string& copy) {
    std::error_code error;
    for (const char* ending : companionsOf(from)) {
        if (ending == Index || fileSize(from + ending) == 0) continue;  // SQLite makes them anew
        if (!fs::copy_file(from + ending, copy + ending, fs::copy_options::overwrite_existing, error))
            return false;
    }
    return true;
}

bool NSFileManager::moveItem(const std::string& from, const std::string& to) {
    const FolderLock held(FolderLock::ToWrite);
    if (!exists(from) || !isGone(to)) return false;
    const std::vector<const char*> companions = companionsOf(from);
    // Another thread may take the name meanwhile. Some disks can't look out for that.
    if (::renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0 ||
        (errno == EINVAL && ::rename(from.c_str(), to.c_str()) == 0)) {
        moveCompanions(companions, from, to);
        return true;
    }
    return errno == EXDEV && copyItem(from, to) && removeItem(from);
}

bool NSFileManager::waitForDisk(const std::string& path) {
    if (!isFolder(path)) return reachesDisk(path);
    // All files at once: to wait for each of an app's hundreds would take seconds.
    const int folder = ::open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const bool done = folder >= 0 && ::syncfs(folder) == 0;
    if (folder >= 0) ::close(folder);
    return done;
}

bool NSFileManager::takeName(const std::string& finished, const std::string& path) {
    const FolderLock held(FolderLock::ToWrite);
    // What will fail leaves the present file its log.
    struct stat info;
    if (!look(::lstat, finished, info)) return false;
    if (S_ISDIR(info.st_mode) && exists(path) && !isFolder(path)) return false;
    if (!companionsOf(path).empty() && !areOnOneDisk(finished, path)) return false;
    const std::vector<const char*> companions = companionsOf(finished);
    removeCompanionsOf(path);  // another file's changes would spoil this one
    if (!rename(finished, path)) return false;
    moveCompanions(companions, finished, path);
    return true;
}

bool NSFileManager::putInPlace(const std::string& finished, const std::string& path) {
    if (!waitForDisk(finished) || (!takeName(finished, path) && !bringOver(finished, path))) return false;
    reachesDisk(folderOf(path));
    return true;
}

std::optional<NSFileManager::Files> NSFileManager::filesBelow(const std::string& folder) {
    Files files;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        struct stat info;
        const bool isThere = look(::lstat, entry->path(), info);
        if (!isThere && !foundNothing()) return std::nullopt;
        if (isThere && S_ISREG(info.st_mode)) files[entry->path().lexically_relative(folder)] = info.st_ino;
    }
    if (!error) return files;
    if (error != std::errc::no_such_file_or_directory) return std::nullopt;
    // A page may remove one of its folders at any moment.
    return isFolder(folder) ? filesBelow(folder) : Files();
}

bool NSFileManager::replaceFolder(const std::string& finished, const std::string& folder, const Files* old) {
    if (!old) return exchange(finished, folder);
    Files known = *old;
    std::optional<Files> next = withoutRemoved(finished, folder, known);
    // First, so that it is there whenever the client is killed.
    if (!next || !takeWritten(folder, finished, known, *next, linkOver) || !exchange(finished, folder))
        return false;
    const auto move = [](const std::string& from, const std::string& to) {
        return ::rename(from.c_str(), to.c_str()) == 0;
    };
    // Once more: a disk may fail for a moment.
    if (!takeWritten(finished, folder, known, *next, move)) takeWritten(finished, folder, known, *next, move);
    return true;
}

bool NSFileManager::removeItem(const std::string& path) {
    const FolderLock held(FolderLock::ToWrite);
    removeCompanionsOf(path);
    std::error_code error;
    auto removed = fs::remove_all(path, error);
    if (error) removed = fs::remove_all(path, error);  // a disk may fail once
    return !error && removed > 0;
}

bool NSFileManager::linkItem(const std::string& from, const std::string& to) {
    return ::link(from.c_str(), to.c_str()) == 0;
}

NSData NSFileManager::readFile(const std::string& path) {
    const NSData bytes = readOnce(path);
    return bytes || errno == ENOENT ? bytes : readOnce(path);  // a disk may fail once
}

bool NSFileManager::writeFile(const std::string& path, std::string_view bytes, FileKind kind) {
    if (DamagedFiles::isHeld(path)) return false;
    struct stat old;
    const mode_t mode = ::stat(path.c_str(), &old) == 0 ? old.st_mode & 0777 : 0;
    const FolderLock whole(FolderLock::ToWrite);
    std::string fresh = besideName(path, HalfFile);
    const int file = ::mkostemp(fresh.data(), O_CLOEXEC);
    if (file < 0) return false;
    const mode_t rights = kind == FileKind::Secret ? 0600 : mode ? mode : usualRights();
    bool done = writeAll(file, bytes) && ::fchmod(file, rights) == 0;
    done = ::close(file) == 0 && done;
    if (done &&
        (kind == FileKind::Spare ? ::rename(fresh.c_str(), path.c_str()) == 0 : putInPlace(fresh, path)))
        return true;
    ::unlink(fresh.c_str());
    return false;
}

bool NSFileManager::isHalf(const std::string& name) {
    const size_t length = sizeof HalfFile - 1;
    return name.size() > length && name.compare(name.size() - length, 2, HalfFile, 2) == 0;
}

bool NSFileManager::appendToFile(const std::string& path, std::string_view bytes) {
    const FolderLock whole(FolderLock::ToWrite);
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
    if (file < 0) return false;
    const off_t end = ::lseek(file, 0, SEEK_END);
    const bool written = writeAll(file, bytes);
    // On a full disk a part may have had room, and whoever tries again would write it twice.
    std::error_code ignored;
    if (!written && end >= 0) std::filesystem::resize_file(path, static_cast<uintmax_t>(end), ignored);
    // A download goes to the disk while it grows, so that nobody waits long for its end.
    if (bytes.size() >= LargePiece) ::sync_file_range(file, 0, 0, SYNC_FILE_RANGE_WRITE);
    return ::close(file) == 0 && written;
}
