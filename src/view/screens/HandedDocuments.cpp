#include "view/screens/HandedDocuments.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <optional>
#include <vector>

#include "os/base/Logger.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"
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

std::string inDownloads(const std::string& name) {
    return Utils::rootPath() + "/data/download/" + name;
}

/// Where the last save of a copy was kept, and as what. It lies beside the copy, as the other program may
/// stay open longer than the client. What else that saves there may be another document each time.
struct LastSave {
    std::string name, state;  // in the download folder

    static std::string noteOf(const fs::path& copy) {
        return copy.parent_path() / ("." + Utils::md5(newString(copy.filename()))->toString()->str());
    }
    /// None for what was never handed over.
    static std::optional<LastSave> of(const fs::path& copy) {
        if (!NSFileManager::fileExistsAtPath(noteOf(copy))) return {};
        const std::string note(NSFileManager::readFile(noteOf(copy)).view());
        const size_t end = note.find('\n');
        // Pages can write there.
        if (end == note.npos || !Utils::isSingleName(newString(note.substr(end + 1)))) return LastSave();
        return LastSave{note.substr(end + 1), note.substr(0, end)};
    }
    void keepFor(const fs::path& copy) const { NSFileManager::writeFile(noteOf(copy), state + "\n" + name); }
};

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
    const fs::file_time_type time = fs::last_write_time(file, failure);
    return failure ? NSFileManager::isMissing(file) : time + age < fs::file_time_type::clock::now();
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

/// Some disks call every file open, also one that nobody knows yet. Old copies go there all the same. A full
/// disk can't be asked, and is believed.
bool tellsWhoWrites() {
    const std::string file = unfinishedFolder() + "/unknown";
    const bool isHonest = !NSFileManager::createFolder(unfinishedFolder()) ||
                          !NSFileManager::writeFile(file, "") || !isOpenForWriting(file);
    NSFileManager::removeItem(unfinishedFolder());
    return isHonest;
}

/// What SQLite keeps beside a database. Alone it is worth nothing, and would spoil another one of that name.
bool isOfDatabase(const std::string& file) {
    return std::ranges::any_of(JournalEndings, [&](const std::string_view ending) {
        return file.ends_with(ending) &&
               NSFileManager::fileExistsAtPath(file.substr(0, file.size() - ending.size()));
    });
}

/// Programs leave their own files beside a document. What a failing disk can't tell may be one.
bool isDocument(const fs::path& file) {
    const std::string name = file.filename();
    std::error_code failure;
    const fs::file_type type = fs::status(file, failure).type();
    return (type == fs::file_type::regular || type == fs::file_type::none) && !name.starts_with('.') &&
           !name.ends_with('~') && !isOfDatabase(file);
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
    const std::string place = inDownloads(last.name);
    return !last.state.empty() && NSFileManager::stateOf(place) == last.state &&
           !NSFileManager::fileExistsAtPath(place + "-wal") && !isOpenForWriting(place) &&
           NSFileManager::putInPlace(file, place);
}

/// False: it stays where it is until the next time.
bool keep(const fs::path& file, bool tellsUser) {
    const std::string place = inDownloads(file.filename());
    const auto last = LastSave::of(file);
    const bool isReplaced = last && replaceLast(*last, file);
    const std::string kept =
        isReplaced ? inDownloads(last->name) : Utils::getFileName(newString(place))->str();
    if (!isReplaced && !NSFileManager::moveItem(file, kept)) {
        KEST_LOG(LogError, "A changed document can't be kept");
        return false;
    }
    if (last) LastSave{kept.substr(kept.rfind('/') + 1), NSFileManager::stateOf(kept)}.keepFor(file);
    DownLoadManager::getInstance()->loadData();
    if (tellsUser && !isReplaced)  // else he knows where it lies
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
    LastSave().keepFor(place / name);
    return place / name;
}

void HandedDocuments::keepChanged(bool tellsUser) {
    NSFileManager::removeItem(unfinishedFolder());
    std::optional<bool> isDiskHonest;  // asked only where it counts, as that takes a while
    const auto isStillOpen = [&isDiskHonest](const fs::path& file) {
        if (!isOpenForWriting(file)) return false;
        if (!isDiskHonest) isDiskHonest = tellsWhoWrites();
        return *isDiskHonest;
    };
    using Names = std::vector<std::string>;
    for (const std::string& time : NSFileManager::contentsOfFolder(folderOfAll()).value_or(Names())) {
        const fs::path folder = fs::path(folderOfAll()) / time;
        std::vector<fs::path> changed;
        const auto names = NSFileManager::contentsOfFolder(folder);
        bool isUsed = !names && NSFileManager::kindOf(folder) != NSFileManager::Kind::File;
        for (const std::string& name : names.value_or(Names())) {
            const fs::path file = folder / name;
            if (isDocument(file) && hasChanged(file, folder)) changed.push_back(file);
            isUsed = isUsed || !isOld(file) || isStillOpen(file);
        }
        // The folder stays for a while: the program may save there again.
        for (const fs::path& file : changed) isUsed = !keep(file, tellsUser) || isUsed;
        if (!isUsed && isOld(folder)) NSFileManager::removeItem(folder);
    }
}
