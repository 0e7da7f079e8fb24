#include "view/screens/HandedDocuments.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <map>
#include <vector>

#include "os/base/Logger.h"
#include "os/global/ResMng.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/JournalEndings.h"
#include "platform/device/NSFileManager.h"
#include "view/download/DownLoadManager.h"

namespace fs = std::filesystem;

namespace {

constexpr std::chrono::hours TimeToOpen{24};
constexpr std::chrono::seconds PauseInWriting{1};

/// Where the last save of a copy was kept, and as what.
struct LastSave {
    std::string place, state;
};
/// Of the copies that this run has handed over. What else a program saves beside one may be another document
/// each time.
std::map<fs::path, LastSave> lastSaves;

/// Each copy lies in a folder of its own, which is named after the moment when it was written.
std::string folderOfAll() {
    return Utils::rootPath() + "/data/handed";
}

/// Where the next one is made. What lies there later was never handed over.
std::string unfinishedFolder() {
    return folderOfAll() + "/new";
}

std::string timeOf(const fs::path& file) {
    std::error_code failure;
    return std::to_string(fs::last_write_time(file, failure).time_since_epoch().count());
}

bool isOld(const fs::path& file, std::chrono::seconds age = TimeToOpen) {
    std::error_code failure;
    return fs::last_write_time(file, failure) + age < fs::file_time_type::clock::now();
}

bool isOpenForWriting(const fs::path& file) {
    const int opened = open(file.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (opened < 0) return false;
    // The system grants this lease only while nobody has the file open for writing. Who opens it meanwhile
    // makes the system send a signal, which must be one that ends no process.
    fcntl(opened, F_SETSIG, SIGURG);
    const bool isRefused = fcntl(opened, F_SETLEASE, F_RDLCK) != 0 && errno == EAGAIN;
    close(opened);
    return isRefused;
}

/// What SQLite keeps beside a database. Alone it is worth nothing, and would spoil another one of that name.
bool isOfDatabase(const std::string& file) {
    return std::ranges::any_of(JournalEndings, [&](const std::string_view ending) {
        return file.ends_with(ending) &&
               NSFileManager::fileExistsAtPath(file.substr(0, file.size() - ending.size()));
    });
}

/// Programs leave their own files beside a document.
bool isDocument(const fs::directory_entry& file) {
    const std::string name = file.path().filename();
    std::error_code failure;
    return file.is_regular_file(failure) && !name.starts_with('.') && !name.ends_with('~') &&
           !isOfDatabase(file.path());
}

/// A database that a program still has open waits for its end, or for a day if that has crashed. Others wait
/// only while they are written: many programs keep a document open after they have saved it.
bool hasChanged(const fs::path& file, const fs::path& folder) {
    const std::string path = file;
    const bool isOpen =
        std::ranges::any_of(JournalEndings, [&](const char* ending) { return !isOld(path + ending); });
    return !isOpen &&
           (timeOf(file) != folder.filename() || NSFileManager::fileSize(path + "-wal").value_or(0) > 0) &&
           (isOld(file, PauseInWriting) || !isOpenForWriting(file));
}

/// Not if somebody has changed the last save, or is about to. Changes of a database may stand in its log.
bool replaceLast(const LastSave& last, const fs::path& file) {
    return !last.state.empty() && NSFileManager::stateOf(last.place) == last.state &&
           !NSFileManager::fileExistsAtPath(last.place + "-wal") && !isOpenForWriting(last.place) &&
           NSFileManager::putInPlace(file, last.place);
}

/// False: it stays where it is until the next time.
bool keep(const fs::path& file, bool tellsUser) {
    const std::string place = Utils::rootPath() + "/data/download/" + file.filename().string();
    const auto copy = lastSaves.find(file);
    const bool isReplaced = copy != lastSaves.end() && replaceLast(copy->second, file);
    const std::string kept = isReplaced ? copy->second.place : Utils::getFileName(newString(place))->str();
    if (!isReplaced && !NSFileManager::moveItem(file, kept)) {
        KEST_LOG(LogError, "A changed document can't be kept");
        return false;
    }
    if (copy != lastSaves.end()) copy->second = {kept, NSFileManager::stateOf(kept)};
    DownLoadManager::getInstance()->loadData();
    if (tellsUser)
        DamagedFiles::tell(ResMng::getResVal("files.changedkept")->str() + kept.substr(kept.rfind('/') + 1));
    return true;
}

}  // namespace

std::string HandedDocuments::copyOf(const std::string& file, const std::string& name) {
    const fs::path fresh = unfinishedFolder();
    NSFileManager::removeItem(fresh);
    if (!NSFileManager::createFolder(fresh) || !NSFileManager::copyItem(file, fresh / name)) return {};
    const fs::path place = folderOfAll() + "/" + timeOf(fresh / name);
    if (!NSFileManager::moveItem(fresh, place)) return {};
    lastSaves[place / name] = {};
    return place / name;
}

void HandedDocuments::keepChanged(bool tellsUser) {
    NSFileManager::removeItem(unfinishedFolder());
    std::error_code failure;
    std::vector<fs::path> folders;
    for (const auto& entry : fs::directory_iterator(folderOfAll(), failure)) folders.push_back(entry.path());
    for (const fs::path& folder : folders) {
        std::vector<fs::path> changed;
        bool isUsed = false;
        for (const auto& file : fs::directory_iterator(folder, failure)) {
            if (isDocument(file) && hasChanged(file.path(), folder)) changed.push_back(file.path());
            // Some disks call every file open. So that old copies go there, too, that doesn't count until
            // this run has handed over a document.
            isUsed = isUsed || !isOld(file.path()) || (!lastSaves.empty() && isOpenForWriting(file.path()));
        }
        // The folder stays for a while: the program may save there again.
        for (const fs::path& file : changed) isUsed = !keep(file, tellsUser) || isUsed;
        if (!isUsed && isOld(folder)) NSFileManager::removeItem(folder);
    }
}
