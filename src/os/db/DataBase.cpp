#include "os/db/DataBase.h"

#include <sqlite3.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <numeric>
#include <set>

#include "os/base/Logger.h"
#include "os/base/Texts.h"
#include "os/db/FileLocks.h"
#include "os/db/LogIndex.h"
#include "os/net/UrlUtil.h"
#include "os/utils/DatabasePath.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/PrivateFolder.h"
#include "os/utils/UnfinishedFiles.h"
#include "platform/device/FolderLock.h"
#include "platform/device/JournalEndings.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

namespace {
constexpr char Cipher[] = "aes128cbc";

// What is open, so that a wipe can close it first. A thread may still ask as the process ends.
std::mutex openMutex;
std::set<DataBase*>& openDataBases = *new std::set<DataBase*>;

constexpr char ReadAnything[] = "select count(*) from sqlite_master";
constexpr char ReadInTransaction[] = "begin; select count(*) from sqlite_master";
constexpr int LockPoll = 10, Patience = 2000;  // milliseconds
constexpr int FirstAttached = 2;               // after "main" and "temp"
constexpr int MostRounds = 5;                  // for a page that goes on writing all the time

decltype(sqlite3_vfs::xOpen) openAnything;

/// Beside a file may lie a journal that somebody else has written, such as an app's package. It can name one
/// more file, which SQLite deletes after it has rolled back. Real ones belong to attached databases.
int openGated(sqlite3_vfs* files, sqlite3_filename name, sqlite3_file* file, int flags, int* given) {
    const bool isNamedByJournal = flags & SQLITE_OPEN_SUPER_JOURNAL && flags & SQLITE_OPEN_READONLY;
    if (!isNamedByJournal || !Utils::allowedDatabase(name).empty())
        return openAnything(files, name, file, flags, given);
    file->pMethods = nullptr;
    return SQLITE_CANTOPEN;
}

/// SQLite writes beside a file even to read it, unless it is told that nobody changes the file.
std::string addressOfUnchanging(const std::string& file) {
    std::string address = "file:";
    for (const char c : file) {
        if (c == '%' || c == '?' || c == '#')
            address += c == '%' ? "%25" : c == '?' ? "%3F" : "%23";
        else
            address += c;
    }
    return address + "?immutable=1";
}

int openUnchanging(const std::string& file, sqlite3** handle) {
    return sqlite3_open_v2(addressOfUnchanging(file).c_str(), handle, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI,
                           nullptr);
}

/// The newest changes may stand in a log. SQLite reads it also where it can't write, if its index is there.
bool hasReadableLog(const std::string& file) {
    return NSFileManager::fileSize(file + "-wal").value_or(0) > 0 &&
           NSFileManager::fileExistsAtPath(file + "-shm");
}

int openHandle(const std::string& file, bool create, sqlite3** handle) {
    static std::once_flag isPrepared;
    std::call_once(isPrepared, [] {
        sqlite3_vfs* files = sqlite3_vfs_find("unix");
        openAnything = std::exchange(files->xOpen, openGated);
        FileLocks::keepWhileOpen(*files);
        LogIndex::keepWithoutRoom(*files);
    });
    const bool isClosed =
        access(file.substr(0, file.rfind('/')).c_str(), W_OK) != 0 && (errno == EROFS || errno == EACCES);
    if (isClosed && !hasReadableLog(file)) return openUnchanging(file, handle);
    return sqlite3_open_v2(file.c_str(), handle, SQLITE_OPEN_READWRITE | (create ? SQLITE_OPEN_CREATE : 0),
                           nullptr);
}

/// Empty when the file is shorter.
std::string startOf(const std::string& file, size_t size) {
    std::string bytes(size, 0);
    std::ifstream in(file, std::ios::binary);
    return in.read(bytes.data(), std::streamsize(size)) ? bytes : std::string();
}

/// The page size of what a crash has left half done there, or 0 when nothing is.
int unfinishedPageSize(const std::string& file) {
    const std::string journal = startOf(file + "-journal", 28);
    if (!journal.starts_with(JournalStart)) return 0;
    return std::accumulate(journal.end() - 4, journal.end(), 0,
                           [](int size, unsigned char byte) { return size << 8 | byte; });
}

constexpr double TimeForMore = 1;        // seconds; files are often opened again for the next change
constexpr uint64_t LongLog = 4'000'000;  // bytes; from here on SQLite waits for the disk at each change

std::set<std::string>& filesWithLogs() {
    static auto* files = new std::set<std::string>;
    return *files;
}

void bringHomeLater(const std::string& file) {
    if (NSFileManager::fileSize(file + "-wal").value_or(0) == 0) return;
    const std::lock_guard lock(openMutex);
    if (!filesWithLogs().insert(file).second || filesWithLogs().size() > 1) return;
    RunLoop::main().callAfter(TimeForMore, [] { NSThread::detachNewThread(DataBase::bringAllHome); });
}

/// As long as it lives nobody changes the pages in the file itself. New ones may go to a log.
class PageLock {
  public:
    PageLock(sqlite3* handle, bool isPlain) {
        if (isPlain) {
            const int code = sqlite3_exec(handle, ReadInTransaction, nullptr, nullptr, nullptr);
            isHeld_ = code == SQLITE_OK || code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
            return;
        }
        // Without the key SQLite reads nothing, but it can lock.
        sqlite3_file_control(handle, "main", SQLITE_FCNTL_FILE_POINTER, &file_);
        if (!file_) return;
        int code = SQLITE_BUSY;
        for (int left = Patience; left > 0 && code == SQLITE_BUSY; left -= LockPoll)
            if ((code = file_->pMethods->xLock(file_, SQLITE_LOCK_SHARED)) == SQLITE_BUSY)
                sqlite3_sleep(LockPoll);
        isHeld_ = code == SQLITE_OK;
    }
    ~PageLock() {
        if (file_) file_->pMethods->xUnlock(file_, SQLITE_LOCK_NONE);
    }
    PageLock(const PageLock&) = delete;
    bool isHeld() const { return isHeld_; }

  private:
    sqlite3_file* file_ = nullptr;
    bool isHeld_ = false;
};

bool copyPages(const std::string& file, const std::string& copy) {
    std::error_code error;
    return std::filesystem::copy_file(file, copy, std::filesystem::copy_options::overwrite_existing, error);
}

bool backUp(sqlite3* from, const std::string& copy) {
    sqlite3* to = nullptr;
    bool isWhole = openHandle(copy, true, &to) == SQLITE_OK;
    if (isWhole) {
        sqlite3_exec(to, "pragma synchronous=off", nullptr, nullptr, nullptr);
        sqlite3_backup* backup = sqlite3_backup_init(to, "main", from, "main");
        isWhole = backup && sqlite3_backup_step(backup, -1) == SQLITE_DONE;
        sqlite3_backup_finish(backup);
    }
    return sqlite3_close(to) == SQLITE_OK && isWhole;
}

struct Finalizer {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Statement = std::unique_ptr<sqlite3_stmt, Finalizer>;

/// The file that a path means, or empty when it may not be opened.
std::string filePath(const JRef<String*>& path, const JRef<String*>& appId, const JRef<String*>& folder) {
    std::string name = replaced(replaced(UrlUtil::withPlainScheme(cText(path)), "sys:", ""), "//", "/");
    if (name.empty()) return {};
    if (!isEmpty(folder)) {
        const bool joined = folder->endsWith("/") || name.starts_with("/");
        const JRef<String*> link = newString(folder->str() + (joined ? "" : "/") + name);
        return Utils::allowedDatabase(Utils::getAbsolutionPathByappid(link, newString(cText(appId)))->str());
    }
    if (name.find(Utils::rootPath()) == std::string::npos) name = "/data/db/" + name;
    return Utils::allowedDatabase(Utils::getSysFilePath(newString(name))->str());
}

/// Encrypted files come in two forms. In the older one the first page is enciphered as a whole, so that the
/// page size has to be found by trying; in the newer one it stays readable. Each file keeps its form, and new
/// files get the older one, which every reader understands.
bool isNewerForm(const std::string& file) {
    const std::string header = startOf(file, 24);
    if (header.empty()) return false;
    const int pageSize = uint8_t(header[16]) << 8 | uint8_t(header[17]);  // 1 stands for 65536
    const bool possible = pageSize == 1 || (pageSize >= 512 && (pageSize & (pageSize - 1)) == 0);
    return possible && header.substr(21) == "\x40\x20\x20";
}

/// Statements of page scripts run here, too: they may attach only files that the client may open.
int authorize(void*, int action, const char* file, const char*, const char*, const char*) {
    if (action != SQLITE_ATTACH) return SQLITE_OK;
    const bool inMemory = file && (*file == 0 || std::strcmp(file, ":memory:") == 0);
    return inMemory || (file && *file == '/' && !Utils::allowedDatabase(file).empty()) ? SQLITE_OK
                                                                                       : SQLITE_DENY;
}

/// As its own file, or as an attached one.
bool holds(sqlite3* handle, const std::string& file) {
    std::error_code error;
    for (int i = 0; const char* name = sqlite3_db_name(handle, i); ++i) {
        const char* path = sqlite3_db_filename(handle, name);  // none for "temp"
        if (path && std::filesystem::equivalent(path, file, error)) return true;
    }
    return false;
}

/// Whether an open file has lost its name, so that nobody would find a change in it any more.
bool isGone(sqlite3* handle, const char* name) {
    int hasMoved = 0;
    sqlite3_file_control(handle, name, SQLITE_FCNTL_HAS_MOVED, &hasMoved);
    return hasMoved;
}

/// Whether another one has taken the name.
bool isReplaced(sqlite3* handle, const char* name) {
    // Asked again once the disk answers: where it fails to, SQLite takes the file for another.
    return isGone(handle, name) && NSFileManager::fileExistsAtPath(sqlite3_db_filename(handle, name)) &&
           isGone(handle, name);
}

/// Before each change is kept, and whoever has made it hears that it is.
int refuseLostChange(void* handle) {
    auto* const open = static_cast<sqlite3*>(handle);
    for (int i = 0; const char* name = sqlite3_db_name(open, i); ++i)
        if (sqlite3_txn_state(open, name) == SQLITE_TXN_WRITE && isGone(open, name)) return 1;
    return 0;
}

/// A disk may fail once, when it opens or reads a file. SQLite calls some of that damage.
bool isOfDisk(int code) {
    return code == SQLITE_IOERR || code == SQLITE_CORRUPT || code == SQLITE_CANTOPEN;
}

struct Binder {
    sqlite3_stmt* statement;
    int index;
    int operator()(std::monostate) const { return sqlite3_bind_null(statement, index); }
    int operator()(int64_t number) const { return sqlite3_bind_int64(statement, index, number); }
    int operator()(double number) const { return sqlite3_bind_double(statement, index, number); }
    int operator()(const std::string& text) const {
        return sqlite3_bind_text(statement, index, text.data(), static_cast<int>(text.size()),
                                 SQLITE_TRANSIENT);
    }
};

JRef<ByteStream*> columnText(sqlite3_stmt* statement, int column) {
    switch (sqlite3_column_type(statement, column)) {
        case SQLITE_INTEGER:
            return new ByteStream(std::to_string(sqlite3_column_int64(statement, column)).c_str());
        case SQLITE_FLOAT: {
            const JRef<ByteStream*> text = new ByteStream();
            text->append(sqlite3_column_double(statement, column));
            return text;
        }
        case SQLITE_TEXT: {
            const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
            return new ByteStream(bytes, 0, sqlite3_column_bytes(statement, column));
        }
        case SQLITE_BLOB: {
            const auto* bytes = static_cast<const char*>(sqlite3_column_blob(statement, column));
            const int length = sqlite3_column_bytes(statement, column);
            return new ByteStream(bytes, 0, bytes ? static_cast<int>(strnlen(bytes, length)) : 0);
        }
        default:
            return new ByteStream();
    }
}
}  // namespace

DataBase::~DataBase() {
    close();
}

bool DataBase::open(const JRef<String*>& path, bool create, const JRef<String*>& key,
                    const JRef<String*>& appId, const JRef<String*>& folder) {
    return openOwnFile(filePath(path, appId, folder), create, key);
}

bool DataBase::openOwnFile(const std::string& file, bool create, const JRef<String*>& key) {
    close();
    key_ = nullptr;
    if (file.empty()) return false;
    const FolderLock held(FolderLock::ToWrite);
    const bool isNew = NSFileManager::isMissing(file);
    if (isNew) {
        if (!create) return false;
        NSFileManager::createFolder(file.substr(0, file.rfind('/')));
    }
    // A file with a log can't change its key, as pages may want; those in the private folder never do.
    const bool hasNoLog = !isEmpty(key) && !file.starts_with(Utils::privateFolder());
    if (hasNoLog)
        bringLogHome(file, Patience);  // a wrong key would spoil what another program has left in one
    // Who can't mend it finds it unreadable, as ever, and leaves it as it is.
    const bool isMendable = isNew || canMend(file, key);
    const auto openIt = [&] {
        return isMendable ? openHandle(file, true, &handle_) : openUnchanging(file, &handle_);
    };
    int code = openIt();
    if (isOfDisk(code) || isReadOnly()) {  // SQLite only reads what it fails to open once
        sqlite3_close(std::exchange(handle_, nullptr));
        code = openIt();
    }
    if (code != SQLITE_OK) {
        logCode(code, "open");
        sqlite3_close(std::exchange(handle_, nullptr));  // it is there all the same, without a file
        return false;
    }
    {
        const std::lock_guard lock(openMutex);
        openDataBases.insert(this);
    }
    sqlite3_set_authorizer(handle_, authorize, nullptr);
    sqlite3_commit_hook(handle_, refuseLostChange, handle_);
    sqlite3_busy_handler(
        handle_, [](void* self, int tries) { return int(static_cast<DataBase*>(self)->waitForLock(tries)); },
        this);
    thread_ = std::this_thread::get_id();
    hasLog_ = hasNoLog;  // there is nothing to start
    hasWaitedInVain_ = false;
    if (key && !setKey(key)) return false;
    if (hasLog_) execute("pragma main.journal_mode=truncate");
    if (keeping_ == Soon) execute("pragma synchronous=normal");
    if (!isNew) return true;
    // It has contents from the first moment, so that an empty file is one that has lost them.
    startLog();
    const auto hasContents = [&] { return NSFileManager::fileSize(file) != 0; };
    if (hasContents() || (execute("pragma user_version=0") && hasContents())) return true;
    logCode(sqlite3_errcode(handle_), "create");
    close();
    NSFileManager::removeItem(file);
    return false;
}

void DataBase::startLog() {
    // Not within a transaction. It stays with the file.
    if (hasLog_ || !sqlite3_get_autocommit(handle_)) return;
    hasWaitedInVain_ = true;  // nobody is waited for
    hasLog_ = execute("pragma main.journal_mode=wal");
    hasWaitedInVain_ = false;
}

void DataBase::prepareLog(const std::string& file) {
    const auto prepare = [&file] {
        sqlite3* handle = nullptr;
        const bool isDone =
            openHandle(file, false, &handle) == SQLITE_OK &&
            sqlite3_exec(handle, "pragma journal_mode=wal", nullptr, nullptr, nullptr) == SQLITE_OK;
        sqlite3_close(handle);
        return isDone;
    };
    if (isPlain(file) && !prepare()) prepare();  // a disk may fail once
}

/// With a wrong key SQLite mends nothing by the journal that a crash has left, and drops it all the same:
/// half a change would stay for ever. So the key is tried on a copy.
bool DataBase::canMend(const std::string& file, const JRef<String*>& key) {
    if (unfinishedPageSize(file) == 0 || isInUse(file)) return true;
    const std::string copy = Utils::unfinishedPath(file);
    DataBase trial;
    const bool isWrong = NSFileManager::copyItem(file, copy) &&
                         openHandle(copy, false, &trial.handle_) == SQLITE_OK && !trial.setKey(key) &&
                         sqlite3_errcode(trial.handle_) == SQLITE_NOTADB;
    trial.close();
    for (const char* ending : {"", "-journal"}) NSFileManager::removeItem(copy + ending);
    return !isWrong;
}

bool DataBase::isPlain(const std::string& file) {
    constexpr std::string_view Start("SQLite format 3", 16);
    std::string start(Start.size(), 0);
    std::ifstream in(file, std::ios::binary);
    if (in.read(start.data(), Start.size()) || in.eof()) return start == Start;
    return !NSFileManager::isMissing(file) && !NSFileManager::isFolder(file);
}

bool DataBase::isLog(const std::string& file) {
    return (file.ends_with("-wal") || file.ends_with("-shm")) && isPlain(file.substr(0, file.size() - 4));
}

void DataBase::bringHome(const std::string& file) {
    if (NSFileManager::fileExistsAtPath(file + "-wal") && isPlain(file)) bringLogHome(file, Patience);
}

void DataBase::bringLogHome(const std::string& file, int patience) {
    const FolderLock held(FolderLock::ToWrite);
    if (NSFileManager::fileSize(file + "-wal").value_or(0) == 0) return;
    sqlite3* own = nullptr;  // only who has written has the key for sure
    {
        const std::lock_guard lock(openMutex);
        for (const DataBase* open : openDataBases)
            // One that still holds a former file would take the log away, and with it what is new.
            if (open->hasLog_ && open->isOf(file.c_str()) && !isGone(open->handle_, "main"))
                own = open->handle_;
    }
    // One after the other: who needs the file whole waits until it is.
    static std::mutex atWork;
    const std::lock_guard alone(atWork);
    // A foreign one needs no key: the log holds the pages as the file does. It is found by reading.
    sqlite3* foreign = nullptr;
    if (!own && openHandle(file, false, &foreign) == SQLITE_OK) {
        sqlite3_busy_timeout(foreign, Patience);
        sqlite3_exec(foreign, ReadAnything, nullptr, nullptr, nullptr);
    }
    if (sqlite3* const handle = own ? own : foreign) {
        // What waits for the disk comes first, and lets pages write: a slow one takes seconds.
        int frames = -1, home = -1, before = 0;
        for (int i = 0; i < MostRounds && frames != before; ++i) {
            before = frames;
            sqlite3_wal_checkpoint_v2(handle, "main", SQLITE_CHECKPOINT_PASSIVE, &frames, &home);
        }
        // The rest keeps them from writing as long as it waits for those who read.
        if (foreign) sqlite3_busy_timeout(foreign, home == frames ? 0 : patience);
        if (frames == before)
            sqlite3_wal_checkpoint_v2(handle, "main", SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr);
    }
    sqlite3_close(foreign);
}

void DataBase::bringAllHome() {
    std::set<std::string> files;
    {
        const std::lock_guard lock(openMutex);
        files.swap(filesWithLogs());
    }
    for (const std::string& file : files) bringLogHome(file, 0);
}

bool DataBase::isOpen(const std::string& file) {
    const std::lock_guard lock(openMutex);
    return std::ranges::any_of(openDataBases,
                               [&](const DataBase* open) { return holds(open->handle_, file); });
}

bool DataBase::mayBeWritten(const std::string& file) {
    return isPlain(file) || NSFileManager::fileExistsAtPath(file + "-journal") || isOpen(file);
}

bool DataBase::isSpareJournal(const std::string& file) {
    constexpr std::string_view Ending = "-journal";
    if (!file.ends_with(Ending)) return false;
    const std::string database = file.substr(0, file.size() - Ending.size());
    return NSFileManager::fileExistsAtPath(database) &&
           (NSFileManager::fileSize(file) == 0 || isOpen(database));
}

bool DataBase::copyWhole(const std::string& file, const std::string& copy) {
    const FolderLock held(FolderLock::ToWrite);
    sqlite3* from = nullptr;
    bool isWhole = openHandle(file, false, &from) == SQLITE_OK;
    if (isWhole) {
        sqlite3_busy_timeout(from, Patience);
        const PageLock lock(from, isPlain(file));
        const bool hasLog = NSFileManager::fileSize(file + "-wal").value_or(0) > 0 && isPlain(file);
        isWhole = hasLog ? backUp(from, copy) : lock.isHeld() && copyPages(file, copy);
    }
    sqlite3_close(from);
    if (!isWhole) NSFileManager::removeItem(copy);
    return isWhole;
}

bool DataBase::isInUse(const std::string& file) {
    const std::lock_guard lock(openMutex);
    return std::ranges::any_of(openDataBases, [&](const DataBase* open) {
        return !sqlite3_get_autocommit(open->handle_) && holds(open->handle_, file);
    });
}

bool DataBase::isOf(const char* file) const {
    return thread_ == std::this_thread::get_id() &&
           std::strcmp(sqlite3_db_filename(handle_, "main"), file) == 0;
}

bool DataBase::isLockedByOwnThread() const {
    const char* file = sqlite3_db_filename(handle_, "main");
    const std::lock_guard lock(openMutex);
    return std::ranges::any_of(openDataBases, [&](const DataBase* other) {
        return other != this && other->isOf(file) &&
               sqlite3_txn_state(other->handle_, nullptr) != SQLITE_TXN_NONE;
    });
}

bool DataBase::waitForLock(int tries) {
    if (hasWaitedInVain_ || isLockedByOwnThread()) return false;
    hasWaitedInVain_ = tries * LockPoll >= timeOut_;  // the next ones don't wait until one has succeeded
    if (!hasWaitedInVain_) sqlite3_sleep(LockPoll);
    return !hasWaitedInVain_;
}

void DataBase::close() {
    if (!handle_) return;
    takeBack();
    {
        const std::lock_guard lock(openMutex);
        openDataBases.erase(this);
    }
    const std::string file = sqlite3_db_filename(handle_, "main");
    // Whoever closes a file last would bring its log home, and wait for the disk. Another thread does that
    // later, but not while a script runs. If that opens the file for each row, each opening reads all of the
    // log: a long one goes home at once.
    const bool canWait = NSFileManager::fileSize(file + "-wal").value_or(0) < LongLog;
    sqlite3_db_config(handle_, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, int(canWait), nullptr);
    const FolderLock held(FolderLock::ToWrite);
    const int code = sqlite3_close(handle_);
    if (code != SQLITE_OK) logCode(code, "close");
    handle_ = nullptr;
    bringHomeLater(file);
}

void DataBase::closeAll() {
    std::set<DataBase*> all;
    {
        const std::lock_guard lock(openMutex);
        all = openDataBases;
    }
    for (DataBase* dataBase : all) dataBase->close();
}

size_t DataBase::openCount() {
    const std::lock_guard lock(openMutex);
    return openDataBases.size();
}

bool DataBase::checkDB() const {
    if (handle_) return true;
    KEST_LOG(LogDebug, "CPPSQLITE_ERROR:%s", "Invalid scalar query");
    return false;
}

bool DataBase::isDeleted() const {
    return handle_ && isGone(handle_, "main") &&
           NSFileManager::isMissing(sqlite3_db_filename(handle_, "main"));
}

bool DataBase::isDamaged() {
    if (!checkDB()) return false;
    bool isSound = true;
    const auto hear = [](void* sound, int, char** values, char**) {
        *static_cast<bool*>(sound) = values[0] && std::strcmp(values[0], "ok") == 0;
        return 0;
    };
    const int code = sqlite3_exec(handle_, "pragma quick_check(1)", hear, &isSound, nullptr);
    return code == SQLITE_NOTADB || code == SQLITE_CORRUPT || (code == SQLITE_OK && !isSound);
}

std::string DataBase::fault() const {
    if (!handle_) return "it isn't open";
    if (isDeleted()) return "its file has been deleted";
    if (sqlite3_errcode(handle_) == SQLITE_OK) return "there is no statement";
    if (sqlite3_errcode(handle_) == SQLITE_BUSY)
        return isLockedByOwnThread() ? "a transaction of another connection was begun and not committed"
                                     : "another program has locked it";
    std::string text = sqlite3_errmsg(handle_);
    const int place = sqlite3_error_offset(handle_);
    if (place < 0) return text;  // "UNIQUE constraint failed: item.name"
    if (text.starts_with("near "))
        text = text.substr(text.rfind(": ") + 2);
    else
        text = text.substr(0, text.find(": "));
    return text + ", at character " + std::to_string(place + 1) + " of the statement";
}

bool DataBase::holdsSeveral(const std::string& sql) const {
    // Most have no semicolon or one at their end, and needn't be read for this.
    const size_t end = sql.find(';');
    if (!handle_ || end == std::string::npos || sql.find_first_not_of("; \t\r\n", end) == std::string::npos)
        return false;
    const char* rest = sql.c_str();
    for (int i = 0; i < 2 && *rest; ++i) {
        sqlite3_stmt* one = nullptr;
        const int code = sqlite3_prepare_v2(handle_, rest, -1, &one, &rest);
        const Statement held(one);
        if (i == 1) return one || code != SQLITE_OK;  // else only blanks or a comment
    }
    return false;
}

void DataBase::logCode(int code, const char* operation) const {
    Logger::GetInstance().DoLog(LogDebug, __DATE__, __TIME__, __FILE__, __LINE__, operation, "%d:%s", code,
                                sqlite3_errmsg(handle_));
}

void DataBase::followFile() {
    if (!sqlite3_get_autocommit(handle_)) return;
    const bool isNew = isReplaced(handle_, "main");
    const auto quoted = [](const std::string& text) { return "'" + replaced(text, "'", "''") + "'"; };
    std::string attaching;
    for (int i = FirstAttached; const char* name = sqlite3_db_name(handle_, i); ++i) {
        // Those behind a new one, too: a table is looked for in their order.
        if (!isNew && attaching.empty() && !isReplaced(handle_, name)) continue;
        const char* file = sqlite3_db_filename(handle_, name);
        if (!file || !*file) continue;  // in memory
        if (!isNew) attaching += "detach " + quoted(name) + ";";
        if (!NSFileManager::fileExistsAtPath(file)) continue;  // an empty one would be made
        // Without a word about it, the key would be that of "main".
        attaching += "attach " + quoted(file) + " as " + quoted(name) + (isPlain(file) ? " key '';" : ";");
    }
    if (isNew) openOwnFile(sqlite3_db_filename(handle_, "main"), false, JRef<String*>(key_));
    if (!handle_ || attaching.empty()) return;
    // Where the root is reached by a link, SQLite names the files behind it. They were allowed before.
    sqlite3_set_authorizer(handle_, nullptr, nullptr);
    sqlite3_exec(handle_, attaching.c_str(), nullptr, nullptr, nullptr);
    sqlite3_set_authorizer(handle_, authorize, nullptr);
}

sqlite3_stmt* DataBase::compile(const String& sql, const SqlValues& values) {
    if (!checkDB()) return nullptr;
    followFile();
    sqlite3_stmt* statement = nullptr;
    const auto prepare = [&] {
        return sqlite3_prepare_v2(handle_, sql.c_str(), sql.length(), &statement, nullptr);
    };
    int code = prepare();
    if (isOfDisk(code)) code = prepare();
    if (code != SQLITE_OK) {
        std::fprintf(stderr, "DataBase error %s\n", fault().c_str());
        return nullptr;
    }
    for (size_t i = 0; i < values.size(); ++i) {
        std::visit(Binder{statement, static_cast<int>(i + 1)}, values[i].value);
    }
    return statement;
}

JRef<ArrayList*> DataBase::executeQuery(const JRef<String*>& sql, const SqlValues& values, bool takesPart) {
    const FolderLock held(FolderLock::ToWrite);
    const JRef<ArrayList*> rows = new ArrayList();
    const Statement statement(sql ? compile(*sql, values) : nullptr);
    if (!statement) return rows;
    int code, tries = sqlite3_stmt_readonly(statement.get()) ? 2 : 1;
    while ((code = sqlite3_step(statement.get())) == SQLITE_ROW || (isOfDisk(code) && --tries > 0)) {
        if (code != SQLITE_ROW) {
            rows->clear();  // the next step begins anew
            continue;
        }
        const JRef<ArrayList*> row = new ArrayList();
        for (int i = 0; i < sqlite3_column_count(statement.get()); ++i) {
            row->addElement(columnText(statement.get(), i));
        }
        rows->addElement(row);
    }
    if (code != SQLITE_DONE) {
        KEST_LOG(LogDebug, "DataBase error [%s]", fault().c_str());
        if (!takesPart) return new ArrayList();
    }
    if (code == SQLITE_DONE)
        hasWaitedInVain_ &= hasLog_ && sqlite3_stmt_readonly(statement.get());  // which waits for nobody
    const JRef<ArrayList*> names = new ArrayList();
    for (int i = 0; i < sqlite3_column_count(statement.get()); ++i) {
        names->addElement(new ByteStream(sqlite3_column_name(statement.get(), i)));
    }
    rows->addElement(names);
    return rows;
}

bool DataBase::executeUpdate(const JRef<String*>& sql, const SqlValues& values) {
    const FolderLock held(FolderLock::ToWrite);
    const Statement statement(sql ? compile(*sql, values) : nullptr);
    if (!statement) return false;
    if (!sqlite3_stmt_readonly(statement.get())) startLog();
    int code = sqlite3_step(statement.get());
    // A change that answers rows is kept behind the last one.
    while (code == SQLITE_ROW && !sqlite3_stmt_readonly(statement.get()))
        code = sqlite3_step(statement.get());
    if (code == SQLITE_DONE || code == SQLITE_ROW) {
        hasWaitedInVain_ &= hasLog_ && sqlite3_stmt_readonly(statement.get());
        return true;
    }
    KEST_LOG(LogDebug, "DataBase error %s", fault().c_str());
    return false;
}

bool DataBase::execScalar(const JRef<String*>& sql, const SqlValues& values) {
    const JRef<ArrayList*> rows = executeQuery(sql, values);
    return rows->length() >= 2 && rows->at<ArrayList*>(0)->at<ByteStream*>(0)->parseToLong(0) > 0;
}

bool DataBase::isTableExit(const JRef<String*>& table) {
    return execScalar(newString("select count(*) from sqlite_master where type='table' and name=?;"),
                      {table});
}

bool DataBase::execute(const char* sql) {
    if (!checkDB()) return false;
    const FolderLock held(FolderLock::ToWrite);
    followFile();
    return sqlite3_exec(handle_, sql, nullptr, nullptr, nullptr) == SQLITE_OK;
}
bool DataBase::beginTransaction() {
    if (handle_) startLog();
    return execute("begin transaction");
}
bool DataBase::commitTransaction() {
    return execute("commit transaction");
}

bool DataBase::hasFailed() const {
    return handle_ && sqlite3_errcode(handle_) != SQLITE_OK;
}

bool DataBase::isReadOnly() const {
    return handle_ && sqlite3_db_readonly(handle_, "main") == 1;
}

bool DataBase::hasBegun() const {
    return handle_ && !sqlite3_get_autocommit(handle_);
}

void DataBase::takeBack() {
    if (!hasBegun()) return;
    if (sqlite3_txn_state(handle_, nullptr) == SQLITE_TXN_WRITE)
        KEST_LOG(LogWarn, "%s loses what was written after a \"begin\" without a \"commit\"",
                 sqlite3_db_filename(handle_, "main"));
    execute("rollback");
}

bool DataBase::deleteWithoutRoom() {
    const int code = handle_ ? sqlite3_extended_errcode(handle_) : SQLITE_OK;
    if (code != SQLITE_FULL && code != SQLITE_IOERR_WRITE) return false;
    const std::string file = sqlite3_db_filename(handle_, "main");
    std::vector<DataBase*> holders;
    {
        const std::lock_guard lock(openMutex);
        std::ranges::copy_if(openDataBases, std::back_inserter(holders),
                             [&](const DataBase* open) { return open->isOf(file.c_str()); });
    }
    for (DataBase* holder : holders) holder->close();  // its room is free only then
    const bool isDone = NSFileManager::removeItem(file);
    for (DataBase* holder : holders) holder->openOwnFile(file, true);
    return isDone;
}

bool DataBase::setKey(const JRef<String*>& key) {
    if (!checkDB()) return false;
    key_ = key;
    if (isEmpty(key)) return execute(ReadAnything);
    const std::string file = sqlite3_db_filename(handle_, "main");
    const bool newerForm = isNewerForm(file);
    std::vector<int> pageSizes = {4096, 1024, 2048, 8192, 16384, 32768, 512};  // the usual ones first
    // With a wrong one SQLite would drop what mends the file.
    if (const int size = unfinishedPageSize(file)) pageSizes.insert(pageSizes.begin(), size);
    for (const int pageSize : pageSizes) {
        // These hold for the next call only.
        sqlite3mc_config(handle_, "cipher", sqlite3mc_cipher_index(Cipher));
        sqlite3mc_config_cipher(handle_, Cipher, "legacy", newerForm ? 0 : 1);
        sqlite3mc_config_cipher(handle_, Cipher, "legacy_page_size", pageSize);
        const int code = sqlite3_key(handle_, key->c_str(), key->length());
        if (code != SQLITE_OK) {
            logCode(code, "setKey");
            return false;
        }
        if (execute(ReadAnything)) return true;
        // Another page size doesn't open a file that somebody has locked.
        if (newerForm || sqlite3_errcode(handle_) == SQLITE_BUSY) break;
    }
    return false;
}

bool DataBase::reSetKey(const JRef<String*>& key) {
    const FolderLock held(FolderLock::ToWrite);
    if (!checkDB() || !execute("pragma main.journal_mode=delete")) return false;
    hasLog_ = !isEmpty(key);  // it has none from now on
    if (!isEmpty(key)) {
        sqlite3mc_config(handle_, "cipher", sqlite3mc_cipher_index(Cipher));
        sqlite3mc_config_cipher(handle_, Cipher, "legacy", 1);
    }
    const int code = sqlite3_rekey(handle_, cText(key), key ? key->length() : 0);
    if (code == SQLITE_OK)
        key_ = key;
    else
        logCode(code, "reSetKey");
    return code == SQLITE_OK;
}

int DataBase::setTimeOut(int milliseconds) {
    timeOut_ = milliseconds;
    return handle_ ? SQLITE_OK : SQLITE_MISUSE;
}
