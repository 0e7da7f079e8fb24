// App packages: installed whole or by difference, and refused as a whole when anything about them is wrong.
#include "conn/AppPackage.h"

#include <dirent.h>
#include <dlfcn.h>
#include <sys/stat.h>

#include <atomic>
#include <cerrno>
#include <filesystem>
#include <thread>

#include "kestclient/StartUpFiles.h"
#include "os/db/DataBase.h"
#include "os/files/AppFolder.h"
#include "os/files/FileInformation.h"
#include "os/xml/DomParser.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/device/FolderLock.h"
#include "server/Packages.h"
#include "support/FullDisk.h"
#include "support/StorageRoot.h"

using standin::Files;

namespace {

class Packages : public StorageRoot {
  public:
    bool install(const std::string& archive, bool onlyChanges = false) {
        return AppPackage{.file = write("data/downloadcache/app/p.zip", archive),
                          .appId = "notes",
                          .appFolder = file("apps/notes"),
                          .workFolder = file("data/tmp/install"),
                          .onlyChanges = onlyChanges}
            .install();
    }
    Files installed() const { return standin::readFolder(file("apps/notes")); }
};

const std::string config = "<app><appid>Notes</appid></app>";
const std::string other = "<app><appid>mail</appid></app>";

std::string diff(const std::string& changes) {
    return "<diff>" + changes + "</diff>";
}

}  // namespace

TEST_F(Packages, replaceTheFilesTheyHold) {
    ASSERT_TRUE(install(standin::zip({{"config.xml", config}, {"a/b.txt", "1"}, {"old.txt", "x"}})));
    ASSERT_TRUE(install(standin::zip({{"config.xml", config}, {"a/b.txt", "2"}, {"a/c.txt", "3"}})));
    EXPECT_EQ(installed(),
              (Files{{"a/b.txt", "2"}, {"a/c.txt", "3"}, {"config.xml", config}, {"old.txt", "x"}}));
    // What was a file may become a folder.
    ASSERT_TRUE(install(standin::zip({{"config.xml", config}, {"old.txt/new.txt", "4"}})));
    EXPECT_EQ(installed().count("old.txt/new.txt"), 1u);
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/tmp/install")));
    // Described in another encoding.
    ASSERT_TRUE(install(
        standin::zip({{"config.xml", "<app><appname>\xD6\xD0</appname><appid>notes</appid></app>"}})));
}

// An update takes a moment, in which pages go on taking photos and saving texts.
TEST_F(Packages, keepWhatPagesWriteMeanwhile) {
    Files files{{"config.xml", config}};
    for (int i = 0; i < 300; ++i) files["p/" + std::to_string(i) + ".txt"] = std::string(20000, 'a');
    const std::string archive = standin::zip(files);
    ASSERT_TRUE(install(archive));
    std::atomic<bool> isDone = false;
    int made = 0, lost = 0;
    std::thread page([&] {
        for (; !isDone; ++made) {
            const std::string name = std::to_string(made);
            write("apps/notes/mine/" + name, name);
            write("apps/notes/mine/list", name);
            write("apps/notes/sent/" + name, name);
            if (made > 1) NSFileManager::removeItem(file("apps/notes/sent/" + std::to_string(made - 2)));
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    });
    EXPECT_TRUE(install(archive));
    isDone = true;
    page.join();
    for (int i = 0; i < made; ++i) lost += read("apps/notes/mine/" + std::to_string(i)) != std::to_string(i);
    EXPECT_EQ(lost, 0) << "of " << made;
    EXPECT_EQ(read("apps/notes/mine/list"), std::to_string(made - 1));
    EXPECT_EQ(NSFileManager::contentsOfFolder(file("apps/notes/sent"))->size(), 2u);
}

// It would be back in the new folder.
TEST_F(Packages, takeTheirPlaceBeforeOrAfterAPageRemovesAFileButNotMeanwhile) {
    const std::string path = file("apps/notes/sent.txt"), other = file("apps/notes/other.txt");
    const std::function<bool()> changes[] = {
        [&] { return NSFileManager::removeItem(path); },
        [&] { return NSFileManager::moveItem(path, other) && NSFileManager::removeItem(other); },
        [&] { return NSFileManager::takeName(path, other); },
        [&] { return FileInformation(newString(path), false).deleteFile(); },
        [&] { return FileInformation(newString(path), false).renameTo(newString(other)); },
        [&] { return FileInformation(newString(path), false).moveTo(newString(other)); }};
    for (const auto& change : changes) {
        write("apps/notes/sent.txt", "order");
        std::optional<FolderLock> update(std::in_place, FolderLock::ToReplace);
        std::thread page([&] { EXPECT_TRUE(change()); });
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        EXPECT_TRUE(NSFileManager::fileExistsAtPath(path)) << &change - changes;
        update.reset();
        page.join();
        EXPECT_FALSE(NSFileManager::fileExistsAtPath(path));
    }
}

TEST_F(Packages, followWhatPagesDoAtTheLastMoment) {
    const std::string folder = file("apps/notes"), next = file("data/tmp/next");
    const auto made = [](const std::string& path, const std::string& statement) {
        DataBase database;
        EXPECT_TRUE(database.openOwnFile(path, true) && database.executeUpdate("create table t(a)") &&
                    database.executeUpdate(newString(statement)));
        database.close();
        DataBase::bringAllHome();
    };
    made(folder + "/x.db", "insert into t values('old')");
    made(next + "/x.db", "insert into t values('new')");
    write("apps/notes/sent/1/order.txt", "order");
    ASSERT_TRUE(AppFolder::addOldFiles(folder + "/sent", next + "/sent"));
    const NSFileManager::Files old = NSFileManager::filesBelow(folder).value();
    NSFileManager::removeItem(folder + "/sent");
    made(folder + "/mine.db", "insert into t values('mine')");
    DataBase page, own;
    ASSERT_TRUE(page.openOwnFile(folder + "/x.db", false) && own.openOwnFile(folder + "/mine.db", false));
    ASSERT_TRUE(page.executeUpdate("update t set a = 'page'") &&
                own.executeUpdate("update t set a = 'mine, changed'"));
    ASSERT_TRUE(NSFileManager::replaceFolder(next, folder, &old));
    page.close();
    own.close();
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(folder + "/sent"));
    for (const auto& [name, text] : {std::pair("/x.db", "new"), std::pair("/mine.db", "mine, changed")}) {
        DataBase database;
        ASSERT_TRUE(database.openOwnFile(folder + name, false));
        EXPECT_TRUE(database.execScalar(newString("select count(*) from t where a = ?"), {text})) << name;
    }
}

// The first change that people make to a shipped database may come at any moment of the update that brings
// another one, and in the middle of it a transaction may be open.
TEST_F(Packages, keepWhatPagesWriteIntoDatabasesThatTheyBring) {
    const auto release = [this](const char* text) {
        const std::string path = file("shipped.db");
        NSFileManager::removeItem(path);
        DataBase database;
        EXPECT_TRUE(database.openOwnFile(path, true) && database.executeUpdate("create table t(a)") &&
                    database.executeUpdate("insert into t values(?)", {text}));
        database.close();
        DataBase::bringAllHome();
        return standin::zip(
            {{"config.xml", config}, {"x.db", std::string(NSFileManager::readFile(path).view())}});
    };
    const std::string first = release("old"), second = release("new"), path = file("apps/notes/x.db");
    for (int round = 0; round < 24; ++round) {
        NSFileManager::removeItem(file("apps/notes"));
        ASSERT_TRUE(install(first));
        const bool isTransaction = round % 4 == 1, isAttached = round % 4 == 3;
        DataBase page, next;
        ASSERT_TRUE(page.openOwnFile(isAttached ? file("data/db/own.db") : path, true));
        EXPECT_TRUE(!isAttached || page.executeUpdate(newString("attach '" + path + "' as x")));
        EXPECT_TRUE(!isTransaction || page.beginTransaction());
        EXPECT_TRUE(page.execScalar(newString("select count(*) from t where a = 'old'")));
        std::thread update([&] { EXPECT_TRUE(install(second)); });
        if (isTransaction || isAttached)
            update.join();
        else
            std::this_thread::sleep_for(std::chrono::milliseconds(round));
        EXPECT_TRUE(page.executeUpdate("insert into t values('page')"));
        EXPECT_TRUE(!isTransaction || page.commitTransaction());
        if (update.joinable()) update.join();
        ASSERT_TRUE(next.openOwnFile(path, false));
        EXPECT_TRUE(next.execScalar(newString("select count(*) from t where a = 'page'"))) << round;
        EXPECT_TRUE(!isAttached || next.execScalar(newString("select count(*) from t where a = 'new'")));
    }
}

TEST_F(Packages, withChangesDeleteBeforeTheyAdd) {
    ASSERT_TRUE(install(standin::zip({{"config.xml", config},
                                      {"a/old.txt", "1"},
                                      {"b/keep.txt", "2"},
                                      {"gone.txt", "3"},
                                      {"was", "a file"},
                                      {"MANIFEST.data", "1"}})));
    const std::string changes = diff(
        "<add filetype=\"file\">/was/now/in.txt</add><add filetype=\"file\">/a/new.txt</add><add "
        "filetype=\"folder\">/b</add>"
        "<delete filetype=\"folder\">/a</delete><delete filetype=\"file\">/gone.txt</delete>"
        "<delete filetype=\"file\">/never.txt</delete><add filetype=\"file\">/missing.txt</add>");
    ASSERT_TRUE(install(standin::zip({{"diff.xml", changes},
                                      {"a/new.txt", "4"},
                                      {"b/more.txt", "5"},
                                      {"was/now/in.txt", "6"},
                                      {"MANIFEST.data", "2"}}),
                        true));
    // Without a list the whole app comes next, and what is missing with it.
    EXPECT_EQ(installed(), (Files{{"a/new.txt", "4"},
                                  {"b/keep.txt", "2"},
                                  {"b/more.txt", "5"},
                                  {"config.xml", config},
                                  {"was/now/in.txt", "6"}}));
}

TEST_F(Packages, listTheirChangesAlsoOnLinesOfTheirOwnAndAsWindowsWritesPaths) {
    ASSERT_TRUE(install(standin::zip({{"config.xml", config}, {"a/old.txt", "1"}, {"MANIFEST.data", "1"}})));
    const std::string changes = diff(
        "\n<delete>\n  \\a\\old.txt\n</delete>\n<delete>\n</delete>\n"
        "<add filetype=\"file\">\n  a\\new.txt\n</add>\n");
    ASSERT_TRUE(
        install(standin::zip({{"diff.xml", changes}, {"a/new.txt", "2"}, {"MANIFEST.data", "2"}}), true));
    EXPECT_EQ(installed(), (Files{{"MANIFEST.data", "2"}, {"a/new.txt", "2"}, {"config.xml", config}}));
}

// By an earlier one the server would leave out the files of before when a later version brings them back.
TEST_F(Packages, withoutAListOfFilesLeaveNone) {
    ASSERT_TRUE(install(standin::zip({{"config.xml", config}, {"a.js", "1"}, {"MANIFEST.data", "1"}})));
    ASSERT_TRUE(install(standin::zip({{"config.xml", config}, {"a.js", "2"}})));
    EXPECT_EQ(installed(), (Files{{"a.js", "2"}, {"config.xml", config}}));
}

// Else no list would offer the next one.
TEST_F(Packages, withoutAVersionKeepTheLastOne) {
    write("apps/notes/config.xml", "<app><appid>notes</appid><version>1.0</version></app>");
    for (const std::string lacking : {"<Version>2</Version>", "<version/>"}) {
        ASSERT_TRUE(
            install(standin::zip({{"config.xml", "<app><appid>notes</appid>" + lacking + "</app>"}})));
        const auto description = DomParser::parseXmlFile(newString(file("apps/notes/config.xml")));
        EXPECT_EQ(description->selectChildNode("version")->getText()->str(), "1.0") << lacking;
    }
    {
        const std::string longer =
            "<app><appid>notes</appid><version>" + std::string(300, '1') + "</version></app>";
        write("apps/notes/config.xml", longer);
        const FullDisk full(300);
        EXPECT_FALSE(install(standin::zip({{"config.xml", config}})));
        EXPECT_EQ(installed().at("config.xml"), longer);
    }
    const std::string next = "<app><appid>notes</appid><version>3.0</version></app>";
    ASSERT_TRUE(install(standin::zip({{"config.xml", next}})));
    EXPECT_EQ(installed().at("config.xml"), next);
    // A program around the client may bring one without a description.
    EXPECT_TRUE((AppPackage{.file = write("p.zip", standin::zip({{"a.txt", "1"}})),
                            .appId = "notes",
                            .appFolder = file("apps/notes"),
                            .workFolder = file("data/tmp/install"),
                            .mayBeNameless = true,
                            .keepsOldFiles = false}
                     .install()));
}

TEST_F(Packages, leaveWhatPeopleHaveEntered) {
    // "claims" is filled by people, "prices" only read; "own" was made by a page, and "locked" has a key.
    const auto rowsOf = [](const std::string& path, const char* statement = nullptr) {
        DataBase database;
        EXPECT_TRUE(
            database.openOwnFile(path, true, path.ends_with("locked.DB") ? newString("key") : nullptr));
        if (statement) {
            EXPECT_TRUE(database.executeUpdate(statement)) << path;
        }
        return database.executeQuery("select * from t")->length() - 1;
    };
    const auto shipped = [&](const char* name, int rows) {
        const std::string path = file(name);
        NSFileManager::removeItem(path);
        rowsOf(path, "create table t(a)");
        for (int i = 0; i < rows; ++i) rowsOf(path, "insert into t values(1)");
        DataBase::bringHome(path);
        std::string bytes(NSFileManager::readFile(path).view());
        if (DataBase::isPlain(path)) bytes[18] = bytes[19] = 1;  // without a log, as other programs make them
        return bytes;
    };
    const auto release = [&](int rows, const char* changes = nullptr) {
        Files files{{"config.xml", config}, {"page.xhtml", std::to_string(rows)}};
        for (const char* name : {"claims.db3", "prices.db3", "locked.DB"})
            files[std::string("data/") + name] = shipped(name, rows);
        if (changes) files["diff.xml"] = diff(changes);
        return standin::zip(files);
    };
    const std::string data = file("apps/notes/data/");
    const auto state = [&] {
        std::string rows = read("apps/notes/page.xhtml");
        for (const char* name : {"claims.db3", "prices.db3", "locked.DB", "own.db3"})
            rows += " " + std::to_string(rowsOf(data + name));
        return rows;
    };
    ASSERT_TRUE(install(release(1)));
    for (const char* name : {"claims.db3", "locked.DB"}) rowsOf(data + name, "delete from t");
    rowsOf(data + "own.db3", "create table t(a)");
    rowsOf(data + "prices.db3", "create table if not exists t(a)");  // as nearly every page begins
    EXPECT_EQ(state(), "1 0 1 0 0");
    ASSERT_TRUE(install(release(2)));
    EXPECT_EQ(state(), "2 0 2 0 0");
    ASSERT_TRUE(install(
        release(3, "<delete>/data</delete><add>/data</add><add filetype=\"file\">/page.xhtml</add>"), true));
    EXPECT_EQ(state(), "3 0 3 0 0");
    ASSERT_TRUE(install(standin::zip({{"config.xml", config}, {"page.xhtml", "4"}})));
    EXPECT_EQ(state(), "4 0 3 0 0");
    // What waits in a journal counts, too.
    NSFileManager::writeFile(data + "prices.db3-journal", "");
    ASSERT_TRUE(install(release(5)));
    EXPECT_EQ(state(), "5 0 3 0 0");
    NSFileManager::removeItem(data + "prices.db3-journal");
    // A page that is open meanwhile goes on with the new file.
    DataBase open;
    ASSERT_TRUE(open.openOwnFile(data + "prices.db3", false));
    ASSERT_TRUE(install(release(6)));
    EXPECT_TRUE(open.executeUpdate("delete from t where rowid = 1"));
    EXPECT_EQ(state(), "6 0 5 0 0");
}

static std::atomic<int> listingsUntilFault{0};

extern "C" dirent* readdir(DIR* folder) {
    if (listingsUntilFault > 0 && --listingsUntilFault == 0) {
        errno = EIO;
        return nullptr;
    }
    return reinterpret_cast<dirent* (*)(DIR*)>(dlsym(RTLD_NEXT, "readdir"))(folder);
}

TEST_F(Packages, leaveWhatPeopleHaveEnteredAlsoWhereTheFolderCannotBeListed) {
    const std::string folder = file("apps/notes"), next = file("data/tmp/next");
    const auto put = [](const std::string& path, const char* statement) {
        NSFileManager::removeItem(path);
        DataBase database;
        return database.openOwnFile(path, true) && database.executeUpdate("create table t(a)") &&
               database.executeUpdate(statement);
    };
    NSFileManager::createFolder(folder);
    // What leads nowhere is no fault.
    for (const char* link : {"/a", "/b"}) {
        std::filesystem::create_symlink("gone", folder + link);
        ASSERT_TRUE(put(folder + "/data/x.db", "insert into t values('mine')"));
    }
    bool isDone = false, hasFailed = true;
    for (int at = 1; hasFailed; ++at) {
        ASSERT_TRUE(put(next + "/data/x.db", "insert into t values('new')"));
        listingsUntilFault = at;
        isDone = AppFolder::replace(next, folder);
        hasFailed = listingsUntilFault == 0;
        listingsUntilFault = 0;
        DataBase database;
        ASSERT_TRUE(database.openOwnFile(folder + "/data/x.db", false));
        EXPECT_TRUE(database.execScalar(newString("select count(*) from t where a = 'mine'"))) << at;
    }
    EXPECT_TRUE(isDone);
    // Nor where a file can't be read: it may be a database of any name.
    std::filesystem::create_symlink("/proc/self/mem", folder + "/stock.dat");
    ASSERT_TRUE(put(next + "/stock.dat", "insert into t values('new')"));
    EXPECT_FALSE(AppFolder::replace(next, folder));
}

static std::atomic<int> looks{0}, firstFault{0}, faults{0};

template <class Look>
static int lookOrFail(const char* name, const char* path, struct stat* info) {
    const int number = ++looks - firstFault;
    if (number >= 0 && number < faults) return errno = EIO, -1;
    return reinterpret_cast<Look*>(dlsym(RTLD_NEXT, name))(path, info);
}
extern "C" int stat(const char* path, struct stat* info) noexcept {
    return lookOrFail<int(const char*, struct stat*)>("stat", path, info);
}
extern "C" int lstat(const char* path, struct stat* info) noexcept {
    return lookOrFail<int(const char*, struct stat*)>("lstat", path, info);
}

// What the disk fails to tell is neither missing nor of another kind.
TEST_F(Packages, andFilesStayWholeWhereTheDiskFailsToTellWhatLiesThere) {
    const std::string apps = file("apps/notes");
    AppPackage whole{
        .file = write("whole.zip", standin::zip({{"config.xml", config}, {"a/b", "2"}, {"c", "2"}})),
        .appId = "notes",
        .appFolder = apps,
        .workFolder = file("data/tmp/install"),
        .isUpdate = true};
    AppPackage changes = whole;
    changes.file =
        write("changes.zip",
              standin::zip({{"diff.xml", diff("<add>/a/b</add><add>/c</add>")}, {"a/b", "2"}, {"c", "2"}}));
    changes.onlyChanges = true;
    const std::function<bool()> works[] = {[&] { return whole.install(); }, [&] { return changes.install(); },
                                           [&] {
                                               vantroZipArchive archive;
                                               return archive.UnzipOpenFile(whole.file) &&
                                                      archive.UnzipFileTo(apps, true);
                                           },
                                           [] { return StartUpFiles::prepareStorage() && false; }};
    constexpr int MostLooks = 120;  // a start takes thousands; its first ones are at its folders
    for (const auto& work : works) {
        const auto number = std::to_string(&work - works);
        bool isDone = false, hasFailed = true;
        for (int at = 1; hasFailed && at <= MostLooks; at += 2) {
            NSFileManager::removeItem(apps);
            for (const auto& [name, text] :
                 Files{{"config.xml", config}, {"a/b", "1"}, {"c", "1"}, {"a/mine", "mine"}})
                write("apps/notes/" + name, text);
            DataBase page;
            ASSERT_TRUE(page.openOwnFile(apps + "/x.db", true) && page.executeUpdate("create table t(a)"));
            page.close();
            looks = 0, faults = 3, firstFault = at;  // a second try fails, too
            isDone = work();
            hasFailed = looks >= firstFault;
            faults = 0;
            const std::string place = number + " " + std::to_string(at) + " ";
            EXPECT_EQ(read("apps/notes/a/mine"), "mine") << place;
            EXPECT_TRUE(page.openOwnFile(apps + "/x.db", false) && page.isTableExit(newString("t"))) << place;
            const std::string state = read("apps/notes/a/b") + read("apps/notes/c");
            // Unpacking goes file by file.
            EXPECT_TRUE(state == (isDone ? "22" : "11") || (!isDone && number == "2")) << place << state;
        }
        EXPECT_EQ(isDone, number != "3");
    }
}

// Else the next version would replace what people have entered, or bring its own data to nobody.
TEST_F(Packages, knowWhoseADatabaseIsAlsoAfterADiskHasFailedToTell) {
    const std::string folder = file("apps/notes"), next = file("data/tmp/next");
    std::map<std::string, NSData> made;
    const auto put = [&made](const std::string& path, const std::string& value) {
        if (!made[value]) {
            const std::string fresh = file("data/tmp/" + value);
            DataBase database;
            EXPECT_TRUE(database.openOwnFile(fresh, true) && database.executeUpdate("create table t(a)") &&
                        database.executeUpdate(newString("insert into t values('" + value + "')")));
            database.close();
            DataBase::bringHome(fresh);
            made[value] = NSFileManager::readFile(fresh);
        }
        NSFileManager::createFolder(path.substr(0, path.rfind('/')));
        NSFileManager::writeFile(path, made[value].view(), FileKind::Spare);
    };
    const auto holds = [&](const std::string& name, const std::string& value) {
        DataBase database;
        return database.openOwnFile(folder + name, false) &&
               database.execScalar(newString("select count(*) from t where a = '" + value + "'"));
    };
    for (const int tries : {1, 3}) {
        bool hasFailed = true;
        for (int at = 1; hasFailed; ++at) {
            NSFileManager::removeItem(folder);
            put(next + "/prices.db3", "first");
            ASSERT_TRUE(AppFolder::replace(next, folder));
            put(folder + "/claims.db3", "mine");

            put(next + "/prices.db3", "second");
            looks = 0, faults = tries, firstFault = at;
            const bool isDone = AppFolder::addOldFiles(folder, next) && AppFolder::replace(next, folder);
            hasFailed = looks >= firstFault;
            faults = 0;
            EXPECT_TRUE(tries > 1 || (isDone && holds("/prices.db3", "second"))) << at;

            NSFileManager::removeItem(next);
            for (const char* name : {"/prices.db3", "/claims.db3"}) put(next + name, "third");
            ASSERT_TRUE(AppFolder::replace(next, folder));
            EXPECT_TRUE(holds("/claims.db3", "mine")) << tries << " at " << at;
            EXPECT_TRUE(tries > 1 || holds("/prices.db3", "third")) << at;
        }
    }
}

TEST_F(Packages, thatAreNoGoodLeaveTheAppAsItWas) {
    write("apps/notes/config.xml", config);
    write("apps/mail/config.xml", other);
    const Files before = standin::readFolder(root());
    const std::string whole = standin::zip({{"config.xml", config}, {"a.txt", "1"}});
    const struct {
        const char* what;
        std::string archive;
        bool onlyChanges = false;
    } cases[] = {
        {"no archive", "what?"},
        {"an empty file", ""},
        {"half an archive", whole.substr(0, whole.size() / 2)},
        {"no description", standin::zip({{"a.txt", "1"}})},
        {"another app", standin::zip({{"config.xml", other}})},
        {"a way out", standin::zip({{"config.xml", config}, {"../mail/config.xml", "evil"}})},
        {"a path of Windows", standin::zip({{"config.xml", config}, {"C:\\evil", "evil"}})},
        {"no list of changes", standin::zip({{"a.txt", "1"}}), true},
        {"a list of something else", standin::zip({{"diff.xml", "<html/>"}}), true},
        {"changes to another app", standin::zip({{"diff.xml", diff("")}, {"config.xml", other}}), true},
        {"deletes outside",
         standin::zip({{"diff.xml", diff("<delete filetype=\"file\">/../mail/config.xml</delete>")}}), true},
        {"deletes everything", standin::zip({{"diff.xml", diff("<delete>/.</delete>")}}), true},
        {"deletes the description", standin::zip({{"diff.xml", diff("<delete>/config.xml</delete>")}}), true},
        {"adds outside",
         standin::zip({{"diff.xml", diff("<add filetype=\"file\">/../mail/x</add>")}, {"x", "evil"}}), true},
    };
    for (const auto& each : cases) {
        EXPECT_FALSE(install(each.archive, each.onlyChanges)) << each.what;
        for (const char* other : {"data", "log.log"}) NSFileManager::removeItem(file(other));
        EXPECT_EQ(standin::readFolder(root()), before) << each.what;
    }
}
