#include "os/db/DataBase.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <sqlite3.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdarg>
#include <fstream>
#include <span>
#include <thread>

#include "os/files/FileInformation.h"
#include "os/files/TakenFile.h"
#include "os/utils/Paths.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/device/FaultHooks.h"
#include "platform/loop/RunLoop.h"
#include "tests/support/FullDisk.h"
#include "tests/support/NoOpenFiles.h"
#include "tests/support/StorageRoot.h"

namespace {
/// Rows as text: values with commas, rows with slashes, the names of the columns last.
std::string shown(const JRef<ArrayList*>& rows) {
    std::string text;
    for (int i = 0; i < rows->length(); ++i)
        text += (i ? "/" : "") + rows->at<ArrayList*>(i)->toString()->str();
    return text;
}

struct DataBases : StorageRoot {
    static JRef<DataBase*> opened(const char* path, const char* key = nullptr) {
        const JRef<DataBase*> dataBase = new DataBase();
        EXPECT_TRUE(dataBase->open(newString(path), true, key ? newString(key) : nullptr)) << path;
        return dataBase;
    }
};
}  // namespace

TEST_F(DataBases, lieInTheDataFolderAndNowhereElse) {
    DataBase dataBase;
    EXPECT_FALSE(dataBase.open(newString("x.db"), false));
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/db/x.db")));
    const std::pair<std::string, std::string> cases[] = {
        {"x.db", "data/db/x.db"}, {"sys:/sub//y.db", "data/db/sub/y.db"}, {file("own/z.db"), "own/z.db"}};
    for (const auto& [path, expected] : cases) {
        ASSERT_TRUE(dataBase.open(newString(path), true)) << path;
        ASSERT_TRUE(dataBase.executeUpdate("create table t(a)"));
        EXPECT_TRUE(NSFileManager::fileExistsAtPath(file(expected))) << path;
    }
    ASSERT_TRUE(dataBase.open(newString("notes.db"), true, nullptr, newString("app1"), newString("res:db")));
    EXPECT_TRUE(NSFileManager::fileExistsAtPath(file("apps/app1/db/notes.db")));
    for (const char* outside : {"../../../../x.db", "", "sys:../../../x.db"}) {
        EXPECT_FALSE(dataBase.open(newString(outside), true)) << outside;
    }
    EXPECT_FALSE(dataBase.executeUpdate("create table t(a)"));  // the failed open closed the old one
}

TEST_F(DataBases, answerTexts) {
    const JRef<DataBase*> dataBase = opened("x.db");
    ASSERT_TRUE(dataBase->executeUpdate("create table t(a integer, b real, c text, d blob, e)"));
    ASSERT_TRUE(
        dataBase->executeUpdate("insert into t values(5000000000, 3.14159, 'it''s', x'610062', null)"));
    EXPECT_EQ(shown(dataBase->executeQuery("select * from t")), "5000000000,3.1,it's,a,/a,b,c,d,e");
    EXPECT_EQ(shown(dataBase->executeQuery("select a from t where c = ?", {"it's"})), "5000000000/a");
    EXPECT_EQ(shown(dataBase->executeQuery("select a from t where c = ?", {"' or ''='"})), "a");
    EXPECT_EQ(dataBase->executeQuery("select from")->length(), 0);
    EXPECT_TRUE(dataBase->isTableExit(newString("t")));
    EXPECT_FALSE(dataBase->isTableExit(newString("x' or '1'='1")));
    dataBase->close();
    EXPECT_EQ(dataBase->executeQuery("select 1")->length(), 0);
}

TEST_F(DataBases, tellWhetherAnUpdateWasDone) {
    const JRef<DataBase*> dataBase = opened("x.db"), other = opened("x.db");
    ASSERT_TRUE(dataBase->executeUpdate("create table t(a unique)"));
    EXPECT_TRUE(dataBase->executeUpdate("insert into t values(?)", {7}));
    EXPECT_FALSE(dataBase->executeUpdate("insert into t values(?)", {7}));
    EXPECT_TRUE(dataBase->executeUpdate("select * from t"));
    // Another connection holds the lock for longer than the time-out.
    ASSERT_TRUE(other->executeUpdate("begin immediate"));
    dataBase->setTimeOut(1);
    EXPECT_FALSE(dataBase->executeUpdate("insert into t values(8)"));
    EXPECT_TRUE(other->commitTransaction());
    EXPECT_TRUE(dataBase->executeUpdate("insert into t values(8)"));
}

TEST_F(DataBases, refuseAChangeThatAnswersRowsLikeAnyOther) {
    const JRef<DataBase*> database = opened("x.db");
    for (const char* statement : {"pragma foreign_keys=on", "create table orders(id integer primary key)",
                                  "create table items(id references orders deferrable initially deferred)"})
        EXPECT_TRUE(database->executeUpdate(statement)) << statement;
    EXPECT_FALSE(database->executeUpdate("insert into items values(1) returning id"));
    EXPECT_TRUE(database->executeUpdate("insert into orders values(1),(2) returning id"));
    EXPECT_TRUE(database->executeUpdate("insert into items values(1) returning id"));
    EXPECT_TRUE(database->execScalar(newString("select count(*) = 1 from items")));
}

TEST_F(DataBases, failAtOnceWhereTheirOwnThreadHoldsTheLock) {
    const JRef<DataBase*> dataBase = opened("x.db"), other = opened("x.db");
    ASSERT_TRUE(dataBase->executeUpdate("create table t(a)"));
    ASSERT_TRUE(other->executeUpdate("begin immediate") && other->executeUpdate("insert into t values(1)"));
    dataBase->setTimeOut(60000);
    const double start = RunLoop::machineTime();
    EXPECT_FALSE(dataBase->executeUpdate("insert into t values(2)"));
    EXPECT_NE(dataBase->fault().find("begun and not committed"), std::string::npos) << dataBase->fault();
    EXPECT_EQ(shown(dataBase->executeQuery("select a from t")), "a");
    EXPECT_LT(RunLoop::machineTime() - start, 30);
}

TEST_F(DataBases, waitForAnotherProgramOnceThoughReadingGoesOn) {
    const JRef<DataBase*> dataBase = opened("x.db");
    ASSERT_TRUE(dataBase->executeUpdate("create table t(a)"));
    dataBase->setTimeOut(2000);
    JRef<DataBase*> other;
    std::thread([&] {
        other = opened("x.db");
        other->executeUpdate("begin immediate");
    }).join();
    const double start = RunLoop::machineTime();
    for (int i = 0; i < 10; ++i) {
        EXPECT_FALSE(dataBase->executeUpdate("insert into t values(1)"));
        EXPECT_EQ(shown(dataBase->executeQuery("select a from t")), "a");
    }
    EXPECT_LT(RunLoop::machineTime() - start, 15) << "it waits once";
    EXPECT_TRUE(other->commitTransaction());
    EXPECT_TRUE(dataBase->executeUpdate("insert into t values(1)"));
}

/// Whether another program would take itself for the only one that works with the file, and remove the log.
static bool looksUnused(const std::string& file, off_t start, off_t length) {
    const pid_t other = fork();
    if (other == 0) {
        struct flock lock {};
        lock.l_type = F_WRLCK;
        lock.l_start = start;
        lock.l_len = length;
        _exit(fcntl(open(file.c_str(), O_RDWR), F_SETLK, &lock) == 0);
    }
    int result = 0;
    return waitpid(other, &result, 0) == other && WEXITSTATUS(result) != 0;
}

TEST_F(DataBases, areOpenToOtherProgramsTooAfterTheirFilesHaveBeenReadByOtherMeans) {
    const std::string path = file("data/db/x.db");
    const auto looksClosed = [&] { return looksUnused(path, 0x40000002, 510); };
    const JRef<DataBase*> first = opened("x.db"), page = opened("x.db");
    ASSERT_TRUE(first->executeUpdate("create table t(a)") && page->executeUpdate("insert into t values(1)"));
    const std::function<void()> ways[] = {
        [&] { NSFileManager::readFile(path); }, [&] { FileInformation(path.c_str(), false).length(); },
        [&] { NSFileManager::copyItem(path, file("data/copy.db")); }, [&] { first->close(); }};
    for (const auto& read : ways) {
        read();
        EXPECT_FALSE(looksClosed());
        EXPECT_FALSE(looksUnused(path + "-shm", 128, 1));
    }
    page->close();
    EXPECT_TRUE(looksClosed());
}

static int lockFault = 0;  // EINVAL: the system knows no locks of open files; ENOLCK: the disk knows none
static int unlocksUntilFault = 0, unlockFaults = 0;  // also of a lock that others may share from now on

extern "C" int fcntl(int file, int command, ...) {
    va_list arguments;
    va_start(arguments, command);
    void* argument = va_arg(arguments, void*);
    va_end(arguments);
    const bool isOfFile = command == F_OFD_SETLK || command == F_OFD_GETLK;
    const bool isLock = isOfFile || command == F_SETLK || command == F_GETLK;
    if (unlockFaults > 0 && isLock && static_cast<struct flock*>(argument)->l_type != F_WRLCK &&
        --unlocksUntilFault <= 0)
        return --unlockFaults, errno = EIO, -1;
    if (lockFault == EINVAL ? !isOfFile : lockFault == 0 || !isLock)
        return reinterpret_cast<int (*)(int, int, ...)>(dlsym(RTLD_NEXT, "fcntl"))(file, command, argument);
    errno = lockFault;
    return -1;
}

TEST_F(DataBases, openWhereLocksAreMissing) {
    for (const int fault : {EINVAL, ENOLCK}) {
        lockFault = fault;
        const std::string name = std::to_string(fault) + ".db";
        const JRef<DataBase*> first = opened(name.c_str()), second = opened(name.c_str());
        EXPECT_TRUE(first->executeUpdate("create table t(a)") &&
                    second->executeUpdate("insert into t values(1)"))
            << fault;
        EXPECT_EQ(shown(first->executeQuery("select a from t")), "1/a") << fault;
    }
    lockFault = 0;
}

TEST_F(DataBases, areChangedOnceAndStayOpenToAllWhereADiskFailsToUnlockThem) {
    for (const auto& [hasLog, faults] : {std::pair(true, 1), {false, 1}, {false, 2}}) {
        bool hasFailed = true;
        for (int at = 1; hasFailed; ++at) {
            const std::string name = std::to_string(hasLog) + std::to_string(faults) + std::to_string(at);
            const JRef<DataBase*> page = opened(name.c_str());
            EXPECT_TRUE(page->executeUpdate("create table t(a)") &&
                        (hasLog || page->reSetKey(newString("key"))));
            unlocksUntilFault = at;
            unlockFaults = faults;
            const bool isDone = page->executeUpdate("insert into t values(1)");
            hasFailed = unlockFaults == 0;
            unlockFaults = 0;
            EXPECT_TRUE(isDone || faults == 2) << name;
            EXPECT_FALSE(page->execScalar(newString("select count(*) > 1 from t"))) << name;
            const JRef<DataBase*> other = opened(name.c_str(), hasLog ? nullptr : "key");
            other->setTimeOut(1);
            EXPECT_TRUE(other->executeUpdate("insert into t values(2)")) << name;
        }
    }
}

static std::atomic<int> readsUntilFault{0}, faultsAfterIt{0};

extern "C" ssize_t pread64(int file, void* bytes, size_t count, off64_t place) {
    const ssize_t got = reinterpret_cast<ssize_t (*)(int, void*, size_t, off64_t)>(
        dlsym(RTLD_NEXT, "pread64"))(file, bytes, count, place);
    if (readsUntilFault == 0 || --readsUntilFault > 0) return got;
    if (faultsAfterIt > 0) readsUntilFault = faultsAfterIt--;
    // The memory may still hold an older state of the page.
    std::ranges::replace(std::span(static_cast<char*>(bytes), std::max<ssize_t>(got, 0)), 'k', 'l');
    errno = EIO;
    return -1;
}

TEST_F(DataBases, loseNothingWhenTheDiskFailsToReadAPage) {
    for (const char* key : {"", "key"}) {
        const std::string name = std::string(key) + "x.db";
        opened(name.c_str(), key)->executeUpdate("create table t(a, b, c)");
        opened(name.c_str(), key)->executeUpdate("insert into t values(0, 0, 'kept')");
        bool hasFailed = true;
        for (int at = 1; hasFailed; ++at) {
            DataBase::bringAllHome();
            readsUntilFault = at;
            bool isDone = false;
            {
                DataBase page;
                isDone = page.open(newString(name), false, newString(key)) &&
                         page.executeQuery("select * from t")->length() == 2 &&
                         page.executeUpdate("update t set a = ?", {at});
                hasFailed = readsUntilFault == 0;
                readsUntilFault = 0;
                EXPECT_FALSE(page.isDamaged()) << key << at;
            }
            EXPECT_TRUE(isDone || hasFailed) << key << at;
            EXPECT_EQ(shown(opened(name.c_str(), key)->executeQuery("select b, c from t")), "0,kept/b,c")
                << key << at;
            EXPECT_EQ(opened(name.c_str(), key)->execScalar(newString("select a = ? from t"), {at}), isDone)
                << key << at;
        }
    }
}

TEST_F(DataBases, readOnceMoreAndGiveNoPartOfATableForAllOfIt) {
    opened("x.db")->executeUpdate(
        "create table t as with recursive n(i) as (select 1 union all select i + 1 from n where i < 500) "
        "select i, hex(zeroblob(50)) as text from n");
    DataBase::bringAllHome();
    for (const int more : {0, 1}) {
        int failed = 0;
        for (bool hasFailed = true; hasFailed; failed += hasFailed) {
            const JRef<DataBase*> page = opened("x.db");
            faultsAfterIt = more;
            readsUntilFault = failed + 1;
            const int rows = page->executeQuery("select * from t")->length();
            hasFailed = readsUntilFault == 0;
            readsUntilFault = faultsAfterIt = 0;
            EXPECT_EQ(rows, hasFailed && more ? 0 : 501) << more << " more at " << failed;
        }
        EXPECT_GT(failed, 10);
    }
}

static std::atomic<int> syncTime{0};  // milliseconds that the disk takes

extern "C" int fsync(int file) {
    std::this_thread::sleep_for(std::chrono::milliseconds(syncTime));
    return reinterpret_cast<int (*)(int)>(dlsym(RTLD_NEXT, "fsync"))(file);
}

// The log of what was written before is brought home beside the window.
TEST_F(DataBases, takeChangesWhileASlowDiskStillKeepsTheEarlierOnes) {
    const JRef<DataBase*> page = opened("x.db");
    ASSERT_TRUE(page->executeUpdate("create table t(a)"));
    for (const bool hasRead : {false, true}) {
        opened("x.db")->executeUpdate("insert into t values(0)");
        DataBase next(DataBase::Soon);
        ASSERT_TRUE(next.openOwnFile(file("data/db/x.db"), false));
        next.setTimeOut(100);
        if (hasRead) {
            EXPECT_TRUE(next.beginTransaction() && next.executeUpdate("select * from t"));
        }
        syncTime = 400;
        std::thread keeping(DataBase::bringAllHome);
        for (int i = 0; i < 10; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            EXPECT_TRUE(next.executeUpdate("insert into t values(1)")) << hasRead << " " << i;
        }
        if (hasRead) {
            EXPECT_TRUE(next.commitTransaction());
        }
        keeping.join();
        syncTime = 0;
    }
    EXPECT_EQ(shown(page->executeQuery("select sum(a) from t")), "20/sum(a)");
}

TEST_F(DataBases, keepAShortLogThoughAScriptOpensThemAnewForEachRow) {
    opened("x.db")->executeUpdate("create table t(a)");
    uint64_t longest = 0;
    for (int i = 0; i < 600; ++i) {
        EXPECT_TRUE(opened("x.db")->executeUpdate("insert into t values(zeroblob(20000))"));
        longest = std::max<uint64_t>(longest, NSFileManager::fileSize(file("data/db/x.db-wal")).value_or(0));
    }
    EXPECT_LT(longest, 5'000'000u);
    EXPECT_EQ(shown(opened("x.db")->executeQuery("select count(*) from t")), "600/count(*)");
}

TEST_F(DataBases, takeChangesWhileAPageReadsAnOlderState) {
    const JRef<DataBase*> reading = opened("x.db"), writing = opened("x.db");
    ASSERT_TRUE(writing->executeUpdate("create table t(a)") && reading->beginTransaction());
    EXPECT_EQ(shown(reading->executeQuery("select a from t")), "a");
    opened("x.db")->executeUpdate("insert into t values(0)");
    std::thread keeping(DataBase::bringAllHome);
    for (int i = 0; i < 10; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        EXPECT_TRUE(writing->executeUpdate("insert into t values(1)")) << i;
    }
    keeping.join();
}

TEST_F(DataBases, areBroughtHomeThoughAPageNeverStopsWriting) {
    DataBase page(DataBase::Soon);
    ASSERT_TRUE(page.openOwnFile(file("data/db/x.db"), true) && page.executeUpdate("create table t(a)"));
    opened("x.db")->executeUpdate("insert into t values(0)");
    syncTime = 40;
    std::atomic<bool> isHome = false;
    std::thread keeping([&] {
        DataBase::bringAllHome();
        isHome = true;
    });
    int changes = 0;
    for (; !isHome && changes < 400; ++changes) {
        EXPECT_TRUE(page.executeUpdate("insert into t values(1)"));
        std::this_thread::sleep_for(std::chrono::milliseconds(changes % 19));
    }
    keeping.join();
    syncTime = 0;
    EXPECT_LT(changes, 400);
}

// An app's update does that on a disk that knows no links.
TEST_F(DataBases, keepNoChangeThatNobodyWouldFindAsAnotherFileHasTakenTheirName) {
    for (const bool isAttached : {false, true}) {
        const JRef<DataBase*> page = opened(isAttached ? "own.db" : "x.db");
        opened("x.db")->executeUpdate("create table if not exists t(a)");
        if (isAttached) {
            EXPECT_TRUE(page->executeUpdate(newString("attach '" + file("data/db/x.db") + "' as x")));
        }
        const auto commitsAfterReplacement = [&](const char* statement) {
            opened("new.db")->executeUpdate("create table t(a)");
            DataBase::bringAllHome();
            EXPECT_TRUE(page->beginTransaction() && page->executeUpdate(statement));
            EXPECT_TRUE(NSFileManager::takeName(file("data/db/new.db"), file("data/db/x.db")));
            return page->commitTransaction();
        };
        EXPECT_FALSE(commitsAfterReplacement("insert into t values(1)"));
        EXPECT_TRUE(page->executeUpdate("insert into t values(2)")) << "into the new file";
        EXPECT_EQ(shown(opened("x.db")->executeQuery("select a from t")), "2/a");
        EXPECT_EQ(commitsAfterReplacement("create table main.own(a)"), isAttached);
    }
}

// Other pages still hold the former file, under the same name.
TEST_F(DataBases, keepWhatIsWrittenIntoTheFileThatHasTakenThePlaceOfAnOpenOne) {
    const std::string path = file("data/db/x.db"), fresh = file("data/db/new.db");
    std::vector<JRef<DataBase*>> pages;
    for (int i = 0; i < 9; ++i) pages.push_back(opened("x.db"));
    ASSERT_TRUE(pages[0]->executeUpdate("create table t(a)"));
    for (const auto& page : pages) page->executeUpdate("insert into t values(0)");
    opened("new.db")->executeUpdate("create table t(a)");
    // An empty log stays, and is the new file's, too.
    for (const std::string& each : {path, fresh}) DataBase::bringHome(each);
    ASSERT_TRUE(NSFileManager::takeName(fresh, path));
    for (int i = 1; i < 4; ++i) {
        EXPECT_TRUE(pages[i]->executeUpdate("insert into t values(?)", {i}));
        DataBase::bringHome(path);
    }
    EXPECT_EQ(shown(opened("x.db")->executeQuery("select a from t")), "1/2/3/a");

    // Whoever closes the former one leaves a long log to the new one.
    EXPECT_TRUE(pages[1]->executeUpdate("update t set a=zeroblob(5000000) where a=1"));
    for (const size_t former : {0, 4, 5, 6, 7, 8}) pages[former]->close();
    EXPECT_GT(NSFileManager::fileSize(path + "-wal").value_or(0), 4'000'000u);
    EXPECT_TRUE(pages[2]->executeUpdate("insert into t values(4)"));
    for (const auto& page : pages) page->close();
    EXPECT_EQ(shown(opened("x.db")->executeQuery("select length(a) from t")), "5000000/1/1/1/length(a)");
}

TEST_F(DataBases, keepTheirRowsWhereAnotherFailsToTakeTheirName) {
    const std::string path = file("data/db/x.db");
    const JRef<DataBase*> dataBase = opened("x.db");
    ASSERT_TRUE(dataBase->executeUpdate("create table t(a)"));
    ASSERT_TRUE(NSFileManager::createFolder(file("data/notes")));
    for (const std::string& other :
         {file("data/notes"), file("data/missing"), std::string("/proc/version")}) {
        ASSERT_TRUE(dataBase->beginTransaction() && dataBase->executeUpdate("insert into t values(1)"));
        EXPECT_FALSE(NSFileManager::takeName(other, path)) << other;
        EXPECT_TRUE(dataBase->commitTransaction());
        DataBase::bringAllHome();
    }
    dataBase->close();
    EXPECT_EQ(shown(opened("x.db")->executeQuery("select a from t")), "1/1/1/a");
}

TEST_F(DataBases, refuseChangesOnceTheirFileIsDeletedUntilTheyAreOpenedAnew) {
    const JRef<DataBase*> page = opened("own/x.db");
    ASSERT_TRUE(page->executeUpdate("create table t(a)") && !page->isDeleted());
    EXPECT_TRUE(NSFileManager::removeItem(file("data/db/own")));
    EXPECT_TRUE(page->isDeleted());
    EXPECT_FALSE(page->executeUpdate("insert into t values(1)"));
    EXPECT_EQ(page->fault(), "its file has been deleted");
    EXPECT_TRUE(opened("own/x.db")->executeUpdate("create table t(a)"));
    EXPECT_TRUE(!page->isDeleted() && page->executeUpdate("insert into t values(2)"));
    EXPECT_EQ(shown(opened("own/x.db")->executeQuery("select a from t")), "2/a");
}

// A page may put its database aside for a new one and read on in the old one, which it has still open.
TEST_F(DataBases, shareNothingWithTheOneThatHasTheirFormerName) {
    const std::string path = file("data/db/x.db"), aside = file("data/db/aside.db");
    const std::function<bool()> ways[] = {
        [&] { return FileInformation(path.c_str(), false).renameTo(newString(aside)); },
        [&] { return NSFileManager::takeName(path, aside); },
        [&] { return NSFileManager::moveItem(path, aside); }};
    for (const auto& putAside : ways) {
        const JRef<DataBase*> page = opened("x.db");
        ASSERT_TRUE(page->executeUpdate("create table t(a)") &&
                    page->executeUpdate("insert into t values(1)"));
        ASSERT_TRUE(putAside());
        const JRef<DataBase*> fresh = opened("x.db"), old = opened("aside.db");
        EXPECT_TRUE(fresh->executeUpdate("create table t(a)"));
        for (int i = 0; i < 3; ++i) {
            EXPECT_TRUE(fresh->executeUpdate("insert into t values('new')")) << fresh->fault();
            EXPECT_TRUE(old->executeUpdate("insert into t values('old')")) << old->fault();
        }
        EXPECT_EQ(shown(fresh->executeQuery("select a from t")), "new/new/new/a");
        EXPECT_EQ(shown(old->executeQuery("select a from t")), "1/old/old/old/a");
        for (const JRef<DataBase*>& each : {page, fresh, old}) each->close();
        DataBase::bringAllHome();
        EXPECT_EQ(shown(opened("x.db")->executeQuery("select a from t")), "new/new/new/a");
        EXPECT_EQ(shown(opened("aside.db")->executeQuery("select a from t")), "1/old/old/old/a");
        EXPECT_TRUE(NSFileManager::removeItem(path) && NSFileManager::removeItem(aside));
    }
}

TEST_F(DataBases, findTheSameTablesAfterAnAttachedFileHasBeenRenewed) {
    const std::string linked = NSFileManager::documentsFolder() + "/linked";  // as homes may be
    ASSERT_EQ(symlink(".", linked.c_str()), 0);
    NSFileManager::setDocumentsFolder(linked);
    const auto renew = [this](const std::string& name, const char* value) {
        const JRef<DataBase*> fresh = opened("new.db");
        EXPECT_TRUE(fresh->executeUpdate("create table t(a)") &&
                    fresh->executeUpdate("insert into t values(?)", {value}));
        fresh->close();
        DataBase::bringAllHome();
        EXPECT_TRUE(NSFileManager::takeName(file("data/db/new.db"), file("data/db/" + name + ".db")));
    };
    for (const char* key : {"", "secret"}) {
        const JRef<DataBase*> page = opened(*key ? "locked.db" : "own.db", key);
        for (const std::string name : {"x", "y", "gone"}) {
            renew(name, "old");
            const std::string path = file("data/db/" + name + ".db");
            EXPECT_TRUE(page->executeUpdate(newString("attach '" + path + "' as " + name + " key ''")));
        }
        NSFileManager::removeItem(file("data/db/gone.db"));
        renew("x", "new");
        EXPECT_EQ(shown(page->executeQuery("select a from t")), "new/a") << key;
        EXPECT_EQ(shown(page->executeQuery("select a from y.t")), "old/a") << key;
        EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/db/gone.db"))) << "an empty one";
    }
}

// The newest changes stand in a log beside the file.
TEST_F(DataBases, areWholeForWhoeverReadsTheFileOrFindsItAfterACrash) {
    const std::string path = file("data/db/x.db"), left = file("data/db/left.db");
    const std::pair<std::string, const char*> cases[] = {{path, nullptr}, {file(".private/x.db"), "secret"}};
    for (const auto& [own, key] : cases) {
        const JRef<String*> ownKey = key ? newString(key) : nullptr;
        DataBase dataBase(DataBase::Soon), found;
        ASSERT_TRUE(dataBase.openOwnFile(own, true, ownKey) && dataBase.executeUpdate("create table t(a)"));
        for (int i = 0; i < 3; ++i) dataBase.executeUpdate("insert into t values(?)", {i});
        // As a crash leaves them; who comes with a wrong key spoils nothing.
        ASSERT_GT(NSFileManager::fileSize(own + "-wal").value_or(0), 0u);
        for (const char* ending : {"", "-wal"})
            NSFileManager::writeFile(left + ending, NSFileManager::readFile(own + ending).view());
        EXPECT_FALSE(found.openOwnFile(left, false, newString("wrong")));
        EXPECT_EQ(NSFileManager::fileSize(left + "-wal").value_or(0), 0u) << own;
        ASSERT_TRUE(found.openOwnFile(left, false, ownKey));
        EXPECT_EQ(shown(found.executeQuery("select a from t")), "0/1/2/a") << own;
        found.close();
        EXPECT_TRUE(NSFileManager::removeItem(left));
    }
    const JRef<DataBase*> dataBase = opened("x.db"), copy = new DataBase();
    dataBase->executeUpdate("insert into t values(3)");
    NSFileManager::writeFile(left, NSFileManager::readFile(Utils::allowedPath(path)).view());
    ASSERT_TRUE(copy->openOwnFile(left, false));
    EXPECT_EQ(shown(copy->executeQuery("select a from t")), "0/1/2/3/a");
}

TEST_F(DataBases, areSentWholeWhileAPageReadsAnOlderState) {
    const JRef<DataBase*> reading = opened("x.db"), writing = opened("x.db");
    ASSERT_TRUE(writing->executeUpdate("create table t(a)") && reading->beginTransaction());
    EXPECT_EQ(shown(reading->executeQuery("select a from t")), "a");
    EXPECT_TRUE(writing->executeUpdate("insert into t values(1)"));
    const auto taken = TakenFile::of(Utils::allowedPath(file("data/db/x.db")));
    DataBase sent;
    ASSERT_TRUE(taken && sent.openOwnFile(taken->path, false));
    EXPECT_EQ(shown(sent.executeQuery("select a from t")), "1/a");
    const NoOpenFiles none;
    const auto lost = TakenFile::of(Utils::allowedPath(file("data/db/x.db")));
    ASSERT_TRUE(lost) << "the file itself would do";
    EXPECT_TRUE(NSFileManager::isMissing(lost->path)) << "or it lacks rows";
}

TEST_F(DataBases, arePackedAsTheyAreAtOneMoment) {
    for (const char* key : {"", "secret"}) {
        const std::string name = std::string("x") + key + ".db";
        const std::string fill =
            "with recursive n(i) as (select 1 union all select i + 1 from n where i < 20000) "
            "insert into t select i * 7919 % 1000, hex(randomblob(50)) from n";
        {
            const JRef<DataBase*> own = opened(name.c_str(), key);
            ASSERT_TRUE(own->executeUpdate("create table t(a, b)") &&
                        own->executeUpdate("create index i on t(a, b)") &&
                        own->executeUpdate(newString(fill)));
        }
        const std::string path = Utils::allowedPath(file("data/db/" + name));
        std::jthread writer([&](const std::stop_token& end) {
            while (!end.stop_requested())
                opened(name.c_str(), key)->executeUpdate("insert into t values(random() % 1000, 'new')");
        });
        for (int i = 0; i < 5; ++i) {
            vantroZipArchive zip, packed;
            // Of a folder, too, where the journal lies beside.
            const std::string packs = i % 2 ? path : Utils::allowedPath(file("data/db"));
            ASSERT_TRUE(zip.CreateZipFile(file("x.zip")) && zip.addToZip(packs) && zip.CloseZipFile());
            ASSERT_TRUE(packed.UnzipOpenFile(file("x.zip")) && packed.UnzipFileTo(file("data/db/out"), true));
            const JRef<DataBase*> copy = opened(("out/" + name).c_str(), key);
            EXPECT_EQ(shown(copy->executeQuery("pragma integrity_check")), "ok/integrity_check") << key;
        }
    }
}

TEST_F(DataBases, areMovedWithTheirLogAlsoWhenNoFileCanBeOpened) {
    const JRef<DataBase*> page = opened("x.db");
    ASSERT_TRUE(page->executeUpdate("create table t(a)") && page->executeUpdate("insert into t values(1)"));
    {
        const NoOpenFiles none;
        EXPECT_TRUE(NSFileManager::moveItem(file("data/db/x.db"), file("data/db/y.db")));
    }
    EXPECT_EQ(shown(opened("y.db")->executeQuery("select a from t")), "1/a");
}

static int renamesUntilFault = 0;

extern "C" int rename(const char* from, const char* to) noexcept {
    if (renamesUntilFault > 0 && --renamesUntilFault == 0) return errno = EIO, -1;
    return reinterpret_cast<int (*)(const char*, const char*)>(dlsym(RTLD_NEXT, "rename"))(from, to);
}

TEST_F(DataBases, replaceOthersWithAllRowsAlsoWhenTheDiskFailsOnce) {
    for (const int fault : {1, 2, 3}) {  // the file, and what lies beside it
        const JRef<DataBase*> fresh = opened("x.db"), old = opened("y.db");
        ASSERT_TRUE(fresh->executeUpdate("create table t(a)") &&
                    fresh->executeUpdate("insert into t values(1)"));
        ASSERT_TRUE(old->executeUpdate("create table if not exists t(a)"));
        renamesUntilFault = fault;
        EXPECT_TRUE(NSFileManager::takeName(file("data/db/x.db"), file("data/db/y.db")));
        EXPECT_EQ(std::exchange(renamesUntilFault, 0), 0);
        EXPECT_EQ(shown(opened("y.db")->executeQuery("select a from t")), "1/a") << fault;
    }
}

static bool isReadOnly = false;

extern "C" int access(const char* path, int rights) noexcept {
    if (isReadOnly && rights == W_OK) return errno = EROFS, -1;
    return reinterpret_cast<int (*)(const char*, int)>(dlsym(RTLD_NEXT, "access"))(path, rights);
}

TEST_F(DataBases, showTheirNewestRowsOnADiskThatTakesNoChangesAnyMore) {
    const JRef<DataBase*> page = opened("x.db");
    ASSERT_TRUE(page->executeUpdate("create table t(a)") && page->executeUpdate("insert into t values(1)"));
    const auto rows = [] {
        isReadOnly = true;
        const JRef<ArrayList*> read = opened("x.db")->executeQuery("select a from t");
        isReadOnly = false;
        return shown(read);
    };
    EXPECT_EQ(rows(), "1/a");  // from the log
    page->close();
    DataBase::bringAllHome();
    EXPECT_EQ(rows(), "1/a");
}

TEST_F(DataBases, canBeReadOnAFullDisk) {
    const std::pair<std::string, const char*> cases[] = {{file("data/db/x.db"), nullptr},
                                                         {file("data/db/locked.db"), "secret"},
                                                         {file(".private/x.db"), "secret"}};
    for (const auto& [path, key] : cases) {
        const JRef<String*> ownKey = key ? newString(key) : nullptr;
        DataBase database;
        ASSERT_TRUE(database.openOwnFile(path, true, ownKey));
        ASSERT_TRUE(database.executeUpdate("create table t(a)") &&
                    database.executeUpdate("insert into t values(1)"));
        database.close();
        DataBase::bringAllHome();
        {
            const FullDisk full;
            EXPECT_TRUE(database.openOwnFile(path, true, ownKey)) << path;
            EXPECT_FALSE(database.isDamaged()) << path;
            EXPECT_EQ(shown(database.executeQuery("select a from t")), "1/a") << path;
            EXPECT_FALSE(database.executeUpdate("insert into t values(2)"));
        }
        EXPECT_TRUE(database.executeUpdate("insert into t values(3)")) << path;
        EXPECT_EQ(shown(database.executeQuery("select a from t")), "1/3/a") << path;
    }
}

// Some disks have no room then for a page of the log's index that changes.
TEST_F(DataBases, goOnWhereTheIndexOfTheLogCannotBeWritten) {
    const JRef<DataBase*> dataBase = opened("x.db"), other = opened("x.db");
    ASSERT_TRUE(dataBase->executeUpdate("create table t(a)") &&
                other->executeUpdate("insert into t values(1)"));
    InstallkestUncaughtkestExceptionHandler({SIGSEGV, SIGBUS}, [](const FaultReport&) {});
    int pages = 0;
    std::ifstream memory("/proc/self/maps");
    for (std::string line; std::getline(memory, line);) {
        if (!line.ends_with("x.db-shm")) continue;
        size_t end = 0;
        const uintptr_t start = std::stoul(line, &end, 16),
                        stop = std::stoul(line.substr(end + 1), nullptr, 16);
        pages += mprotect(reinterpret_cast<void*>(start), stop - start, PROT_READ) == 0;
    }
    EXPECT_GT(pages, 0);
    EXPECT_TRUE(dataBase->executeUpdate("insert into t values(2)"));
    EXPECT_TRUE(other->executeUpdate("insert into t values(3)"));
    std::thread([&] { EXPECT_EQ(shown(opened("x.db")->executeQuery("select a from t")), "1/2/3/a"); }).join();
    dataBase->close();
    other->close();
    DataBase::bringAllHome();
    EXPECT_EQ(shown(opened("x.db")->executeQuery("select a from t")), "1/2/3/a");
    removeFaultHandler();
}

/// Encrypted, and with small pages.
void makeElsewhere(const std::string& path, int olderForm) {
    NSFileManager::createFolder(path.substr(0, path.rfind('/')));
    sqlite3* foreign = nullptr;
    ASSERT_EQ(sqlite3_open(path.c_str(), &foreign), SQLITE_OK);
    sqlite3mc_config(foreign, "cipher", sqlite3mc_cipher_index("aes128cbc"));
    sqlite3mc_config_cipher(foreign, "aes128cbc", "legacy", olderForm);
    sqlite3_key(foreign, "secret", 6);
    sqlite3_exec(foreign, "pragma page_size=1024; create table t(a); insert into t values(1)", nullptr,
                 nullptr, nullptr);
    sqlite3_close(foreign);
}

// Those with a key have a journal in place of the log. After a crash it takes back half a change.
TEST_F(DataBases, areMendedByTheirOwnJournalAndNoOther) {
    const auto filled = [](const char* name, const char* value) {
        makeElsewhere(file("data/db/") + name, 1);
        const JRef<DataBase*> made = opened(name, "secret");
        EXPECT_TRUE(made->executeUpdate("create table pages(a, filling)"));
        for (int i = 0; i < 20; ++i)
            EXPECT_TRUE(made->executeUpdate("insert into pages values(?, zeroblob(3000))", {value}));
        return made;
    };
    filled("fresh.db", "fresh")->close();
    const JRef<DataBase*> dataBase = filled("x.db", "old");
    dataBase->executeUpdate("pragma cache_size=1");  // so half of the change stands in the file
    ASSERT_TRUE(dataBase->beginTransaction() && dataBase->executeUpdate("update pages set a='half'"));

    const std::string left = file("data/db/left.db"), fresh = file("data/db/fresh.db");
    const auto other = [](const char* name) { return file("data/db/") + name; };
    const auto info = [](const std::string& path) { return FileInformation(path.c_str(), false); };
    DataBase found;
    const std::tuple<const char*, const char*, std::function<bool()>> cases[] = {
        {"left.db", "old", [] { return true; }},
        {"left.db", "old", [&] { return !found.open(newString("left.db"), false, newString("wrong")); }},
        {"left.db", "old", [&] { return found.open(newString("left.db"), false) && found.isDamaged(); }},
        {"a.db", "old", [&] { return NSFileManager::copyItem(left, other("a.db")); }},
        {"b.db", "old", [&] { return NSFileManager::moveItem(left, other("b.db")); }},
        {"c.db", "old", [&] { return info(left).copyTo(newString(other("c.db"))); }},
        {"d.db", "old", [&] { return info(left).renameTo(newString(other("d.db"))); }},
        {"e.db", "old", [&] { return info(left).moveTo(newString(other("e.db"))); }},
        {"left.db", "fresh", [&] { return info(left).deleteFile() && NSFileManager::copyItem(fresh, left); }},
        {"left.db", "fresh", [&] { return info(fresh).copyTo(newString(left)); }},
        {"left.db", "fresh", [&] { return NSFileManager::putInPlace(fresh, left); }}};
    for (const auto& [name, contents, happens] : cases) {
        SCOPED_TRACE(name);
        for (const std::string ending : {"", "-journal"})
            NSFileManager::writeFile(left + ending, NSFileManager::readFile(other("x.db") + ending).view());
        EXPECT_TRUE(happens());
        EXPECT_EQ(shown(opened(name, "secret")->executeQuery("select distinct a from pages")),
                  std::string(contents) + "/a");
    }
}

// Anybody's download may be called "contract.pdf-wal".
TEST_F(DataBases, leaveOtherFilesAloneWhateverLiesBesideThem) {
    const JRef<DataBase*> dataBase = opened("x.db");
    ASSERT_TRUE(dataBase->executeUpdate("create table t(a)"));
    const std::string contract = write("contract.pdf", std::string(20'000, 'c'));
    NSFileManager::writeFile(contract + "-wal", NSFileManager::readFile(file("data/db/x.db-wal")).view());
    EXPECT_EQ(Utils::allowedPath(contract), contract);
    EXPECT_EQ(read("contract.pdf"), std::string(20'000, 'c'));
    EXPECT_GT(read("contract.pdf-wal").size(), 0u);
}

TEST_F(DataBases, openWithTheirKeyOnly) {
    opened("x.db", "secret")->executeUpdate("create table t(a)");
    EXPECT_FALSE(read("data/db/x.db").starts_with("SQLite format"));
    EXPECT_FALSE(DataBase().open(newString("x.db"), false, newString("wrong")));
    {
        const JRef<DataBase*> dataBase = opened("x.db", "secret");
        EXPECT_TRUE(dataBase->isTableExit(newString("t")));
        EXPECT_TRUE(dataBase->reSetKey(newString("changed")));
    }
    EXPECT_FALSE(DataBase().open(newString("x.db"), false, newString("secret")));
    {
        const JRef<DataBase*> dataBase = opened("x.db", "changed");
        EXPECT_TRUE(dataBase->isTableExit(newString("t")));
        EXPECT_TRUE(dataBase->reSetKey(newString("")));
    }
    EXPECT_TRUE(opened("x.db", "")->isTableExit(newString("t")));
    EXPECT_FALSE(DataBase().open(newString("x.db"), false, newString("changed")));
}

// Files from elsewhere come in both forms of the encryption, and with small pages.
TEST_F(DataBases, openEveryFormOfEncryptedFile) {
    for (const int olderForm : {0, 1}) {
        const std::string name = "form" + std::to_string(olderForm) + ".db";
        makeElsewhere(file("data/db/" + name), olderForm);
        ASSERT_EQ(NSFileManager::fileSize(file("data/db/" + name)), 2048u);
        const JRef<DataBase*> dataBase = opened(name.c_str(), "secret");
        EXPECT_TRUE(dataBase->executeUpdate("insert into t values(2)"));
        EXPECT_EQ(shown(dataBase->executeQuery("select a from t")), "1/2/a") << name;
    }
}

// Page scripts run statements of their own.
TEST_F(DataBases, attachNothingOutsideTheRoot) {
    const JRef<DataBase*> dataBase = opened("x.db");
    EXPECT_FALSE(dataBase->executeUpdate("attach '/tmp/kest-outside.db' as o"));
    EXPECT_FALSE(dataBase->executeUpdate("vacuum into '/tmp/kest-outside.db'"));
    EXPECT_TRUE(dataBase->executeUpdate(newString("attach '" + file("data/db/y.db") + "' as o")));
    EXPECT_TRUE(dataBase->executeUpdate("vacuum"));
}

// An app's package can bring a database that was "interrupted", with a journal that names one more file.
TEST_F(DataBases, aJournalDeletesNothingOutsideTheRoot) {
    const auto number = [](uint32_t value) {
        const char bytes[] = {char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
        return std::string(bytes, sizeof bytes);
    };
    const std::string magic = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
    write(".private/x", "kept");
    write("../x", "kept");
    write("data/db/a.db-mj000000900", "gone");
    const std::pair<std::string, bool> cases[] = {
        {"../x", true}, {".private/x", true}, {"data/db/a.db-mj000000900", false}};
    for (const auto& [name, stays] : cases) {
        const std::string path = file("data/db/x.db"), named = file(name);
        NSFileManager::removeItem(path);
        sqlite3* foreign = nullptr;
        sqlite3_open(path.c_str(), &foreign);
        sqlite3_exec(foreign, "pragma page_size=4096; create table t(a)", nullptr, nullptr, nullptr);
        sqlite3_close(foreign);
        std::string journal = magic + number(0) + number(0) + number(2) + number(512) + number(4096);
        journal.resize(512);
        uint32_t sum = 0;
        for (const char c : named) sum += uint32_t(c);
        journal +=
            number(0x40000000 / 4096 + 1) + named + number(uint32_t(named.size())) + number(sum) + magic;
        write("data/db/x.db-journal", journal);
        const JRef<DataBase*> dataBase = opened("x.db");
        dataBase->isTableExit(newString("t"));
        EXPECT_EQ(NSFileManager::fileExistsAtPath(named), stays) << name;
        EXPECT_TRUE(dataBase->isTableExit(newString("t"))) << name;
    }
}
