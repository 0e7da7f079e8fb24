#include "os/utils/Wipe.h"

#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "os/crypto/SecretStore.h"
#include "os/db/DataBase.h"
#include "os/utils/Paths.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSUserDefaults.h"

namespace fs = std::filesystem;

namespace {
constexpr char OwnMark[] = ".storage-root";
constexpr char WipeMark[] = "sys_bomb_tag";  // lies in the root from the beginning of a wipe to its end
// How the keys of NSUserDefaults begin that tell up to where messages have come, how many are unread, and
// what apps may use.
constexpr const char* KeysOfTheUser[] = {"PUSH ", "DEMOPUSHPOSITION", "access."};

bool isRealFolder(const fs::path& path) {
    std::error_code error;
    return fs::is_directory(fs::symlink_status(path, error));
}
/// The user may have moved it to a larger disk and left a link in its place.
fs::path realRoot() {
    std::error_code error;
    return fs::canonical(Utils::rootPath(), error);
}
bool hasMark(const fs::path& root, const char* mark) {
    std::error_code error;
    return fs::is_regular_file(fs::symlink_status(root / mark, error));
}

/// Other accounts of the machine shall not read what lies there, nor start a second client on it. A folder
/// around the client's own that they may write to is shared on purpose, such as "/tmp". On many systems the
/// user's own group, of his number, may write to all that he makes: that shares nothing.
void closeToOthers(const std::string& folder, bool isOwn) {
    struct stat info;
    if (stat(folder.c_str(), &info) != 0 || info.st_uid != geteuid()) return;
    const bool isShared = info.st_mode & S_IWOTH || (info.st_mode & S_IWGRP && info.st_gid != info.st_uid);
    if (isOwn || !isShared) chmod(folder.c_str(), info.st_mode & S_IRWXU);
}

bool forgetUser() {
    bool isDone = true;
    for (const char* beginning : KeysOfTheUser)
        isDone = NSUserDefaults::standardUserDefaults().removeObjects(beginning) && isDone;
    return isDone;
}

/// Goes on after what can't be removed. False when something of the user's stays: a folder alone holds
/// nothing, such as the place of another disk, and what other accounts have put there isn't the client's.
bool removeAll(const fs::path& path) {
    struct stat info;
    if (lstat(path.c_str(), &info) != 0) return errno == ENOENT;
    const bool isOwn = info.st_uid == geteuid();
    bool isDone = !isOwn;
    if (S_ISDIR(info.st_mode)) {
        chmod(path.c_str(), info.st_mode | S_IRWXU);  // he may have closed it to himself
        const auto names = NSFileManager::contentsOfFolder(path);
        isDone = names || !isOwn;
        for (const std::string& name : names.value_or(std::vector<std::string>()))
            isDone = removeAll(path / name) && isDone;
    }
    std::error_code error;
    return fs::remove(path, error) || isDone;
}

/// Only once it is empty, so that nobody else's folder is taken. What is noted beside it belongs to data that
/// somebody has deleted by hand.
void markEmptyRoot(const fs::path& root) {
    std::error_code error;
    if (!fs::is_empty(root, error) || error) return;
    forgetUser();
    NSFileManager::writeFile(root / OwnMark, "");
}
}  // namespace

void Utils::claimStorageRoot() {
    NSFileManager::createFolder(rootPath());
    closeToOthers(NSFileManager::documentsFolder(), false);
    closeToOthers(rootPath(), true);
    markEmptyRoot(rootPath());
    // A folder that holds a client's own settings and database is one of ours, marked or not.
    const fs::path root = rootPath();
    if (!hasMark(root, OwnMark) && hasMark(root, "data/sys/kestsetting.plist") &&
        hasMark(root, "data/db/system.db3"))
        NSFileManager::writeFile(root / OwnMark, "");
}

bool Utils::checkIsVantroBeenDestroyed() {
    return hasMark(rootPath(), WipeMark);
}

void Utils::beginWipe() {
    const fs::path root = realRoot();
    if (!isRealFolder(root) || !hasMark(root, OwnMark)) return;
    for (const char* text : {"bomb", ""})  // a full disk takes an empty one
        if (NSFileManager::writeFile(root / WipeMark, text)) return;
}

bool Utils::doSomethingWhileReciveBomb() {
    using Names = std::vector<std::string>;
    const fs::path root = realRoot();
    if (!isRealFolder(root) || (!hasMark(root, OwnMark) && !hasMark(root, WipeMark))) return false;
    beginWipe();
    const vantroZipArchive::Stop noneUnpacks;  // it would go on behind the wipe
    DataBase::closeAll();

    // What is worth most goes first: the wipe may be interrupted.
    bool complete = SecretStore::forgetAll();
    std::error_code error;
    if (isRealFolder(root / "data")) removeAll(root / "data/db");
    if (isRealFolder(root / "apps")) {
        for (const std::string& app : NSFileManager::contentsOfFolder(root / "apps").value_or(Names()))
            if (isRealFolder(root / "apps" / app)) fs::remove(root / "apps" / app / "config.xml", error);
    }
    const auto names = NSFileManager::contentsOfFolder(root);
    for (const std::string& name : names.value_or(Names()))
        if (name != WipeMark) complete = removeAll(root / name) && complete;
    if (!forgetUser() || !names || !complete) return false;
    NSFileManager::writeFile(root / OwnMark, "");  // it may hold what others have put there
    fs::remove(root / WipeMark, error);
    return !error;
}
