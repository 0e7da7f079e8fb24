#include "os/files/AppFolder.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "os/db/DataBase.h"
#include "platform/device/FolderLock.h"
#include "platform/device/JournalEndings.h"
#include "platform/device/NSString.h"

namespace fs = std::filesystem;

namespace {

/// No database that somebody has written to since is as old as this.
constexpr std::chrono::sys_seconds AsInstalled = std::chrono::sys_days(std::chrono::year(1980) / 1 / 1);

bool dateAsInstalled(const fs::path& database) {
    std::error_code error;
    fs::last_write_time(database, std::chrono::file_clock::from_sys(AsInstalled), error);
    return !error;
}

/// An encrypted one is known by its name only. None when it can't be read, and may be one.
std::optional<bool> isDatabase(const fs::path& file) {
    constexpr std::string_view start("SQLite format 3\0", 16);
    constexpr const char* endings[] = {".db", ".db3", ".sqlite", ".sqlite3"};
    if (std::ranges::count(endings, NSString::lowercase(file.extension().string())) > 0) return true;
    char first[16] = {};
    std::ifstream in(file, std::ios::binary);
    if (!in.read(first, sizeof first) && !in.eof() && !NSFileManager::isMissing(file)) {
        // What is closed to the user will always be, and no page has made it.
        const bool isClosed = access(file.c_str(), R_OK) != 0 && errno == EACCES;
        return isClosed ? std::optional(false) : std::nullopt;
    }
    return std::string_view(first, sizeof first) == start;
}

bool hasChanged(const fs::path& database) {
    // Who only reads has an empty log beside it.
    return NSFileManager::modificationDate(database) != NSDate(AsInstalled.time_since_epoch().count()) ||
           DataBase::isInUse(database) || !NSFileManager::isMissing(database.string() + "-journal") ||
           NSFileManager::fileSize(database.string() + "-wal").value_or(0) > 0;
}

/// The databases in a folder, by their paths below it; none when a part of it can't be read.
std::optional<std::vector<fs::path>> databasesIn(const std::string& folder) {
    std::vector<fs::path> found;
    std::error_code error, ofOne;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        if (!entry->is_regular_file(ofOne)) continue;
        const std::optional<bool> isFound = isDatabase(entry->path());
        if (!isFound) return std::nullopt;
        if (*isFound) found.push_back(entry->path().lexically_relative(folder));
    }
    if (!error) return found;
    // A page may remove one of its folders at any moment.
    const bool isRemoved = error == std::errc::no_such_file_or_directory && NSFileManager::isFolder(folder);
    return isRemoved ? databasesIn(folder) : std::nullopt;
}

bool linkOrCopy(const std::string& from, const std::string& to) {
    return NSFileManager::linkItem(from, to) || NSFileManager::copyItem(from, to);
}

bool keepDatabase(const std::string& old, const std::string& next) {
    if (NSFileManager::isMissing(old)) return true;  // a page has just removed it
    NSFileManager::createFolder(fs::path(next).parent_path());
    NSFileManager::removeItem(next);
    for (const char* ending : JournalEndings) {
        NSFileManager::removeItem(next + ending);
        if (!NSFileManager::isMissing(old + ending) && !linkOrCopy(old + ending, next + ending)) return false;
    }
    return linkOrCopy(old, next);
}

}  // namespace

bool AppFolder::addOldFiles(const std::string& folder, const std::string& next) {
    using Kind = NSFileManager::Kind;
    const Kind old = NSFileManager::kindOf(folder), fresh = NSFileManager::kindOf(next);
    if (fresh == Kind::Unknown || (fresh == Kind::Folder && old == Kind::Unknown)) return false;
    // A page may remove a file at any moment.
    if (old != Kind::Folder || fresh == Kind::File)
        return fresh != Kind::None || linkOrCopy(folder, next) || NSFileManager::isMissing(folder);
    const auto names = NSFileManager::contentsOfFolder(folder);
    if (!names || !NSFileManager::createFolder(next)) return false;
    return std::ranges::all_of(*names, [&](const std::string& name) {
        return NSFileManager::isHalf(name) || addOldFiles(folder + "/" + name, next + "/" + name);
    });
}

bool AppFolder::replace(const std::string& next, const std::string& folder, const NSFileManager::Files* old) {
    const bool isUpdate = NSFileManager::isFolder(folder);  // somebody may remove the app meanwhile
    const auto brought = databasesIn(next);
    if (!brought) return false;
    std::error_code error;
    const auto isOld = [&](const std::string& name) {  // a disk may fail once
        const auto ask = [&] { return fs::equivalent(next + name, folder + name, error); };
        const bool isSame = ask() || (error && ask());
        // Some libraries call it an error that one of them is missing.
        if (error && NSFileManager::isMissing(folder + name)) error.clear();
        return isSame;
    };
    for (const fs::path& path : *brought) {
        const std::string name = "/" + path.string(), fresh = next + name;
        if (isOld(name)) continue;
        if (error) return false;
        // A page that has the present one open goes on writing into these.
        for (const char* ending : JournalEndings)
            if (isOld(name + ending)) NSFileManager::removeItem(fresh + ending);
        DataBase::prepareLog(fresh);
        if (!dateAsInstalled(fresh)) dateAsInstalled(fresh);  // a disk may fail once
    }
    // That of the old files would have it leave out what differs from them now. Without one all comes.
    if (isOld(Manifest)) NSFileManager::removeItem(next + Manifest);
    NSFileManager::createFolder(fs::path(folder).parent_path());
    if (!isUpdate) return NSFileManager::putInPlace(next, folder);
    // The disk may take seconds, in which pages go on writing.
    if (!NSFileManager::waitForDisk(next)) return false;
    const auto databases = databasesIn(folder);
    if (!databases) return false;
    {
        const FolderLock alone(FolderLock::ToReplace);
        for (const fs::path& name : *databases)
            if (hasChanged(folder / name) && !keepDatabase(folder / name, next / name)) return false;
        if (!NSFileManager::replaceFolder(next, folder, old)) return false;
    }
    // The old one may go only when the new one would be found after a power cut.
    NSFileManager::waitForDisk(folder);
    NSFileManager::removeItem(next);
    return true;
}
