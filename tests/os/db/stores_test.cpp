#include <unistd.h>

#include <filesystem>

#include "os/crypto/SecretStore.h"
#include "os/db/PatternLock.h"
#include "os/db/PushMessages.h"
#include "os/utils/Dates.h"
#include "os/utils/Wipe.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/device/NSUserDefaults.h"
#include "platform/loop/NSDate.h"
#include "platform/loop/RunLoop.h"
#include "tests/support/FullDisk.h"
#include "tests/support/StorageRoot.h"

namespace {
struct Stores : StorageRoot {
    static void fill(const char* dataBase, std::initializer_list<const char*> statements) {
        DataBase made;
        ASSERT_TRUE(made.open(newString(dataBase), true));
        for (const char* statement : statements) ASSERT_TRUE(made.executeUpdate(statement)) << statement;
    }
    static void fillMessages() {
        fill(
            "pushdata.db",
            {"create table pushmessage(rid integer primary key autoincrement, docid nvarchar(30), title "
             "nvarchar(256), appid nvarchar(100), hasattach integer(50) default 0, nextaction nvarchar(256), "
             "updatetime nvarchar(50), isgetattach integer(4) default 0, channelid nvarchar(100), isread "
             "integer(4) default 0, identifier nvarchar(256), operator nvarchar(10), parameter text)",
             "insert into pushmessage(docid, title, appid, isread, operator) values('1', 'one', 'app', 1, "
             "'update')",
             "insert into pushmessage(docid, title, appid) values('2', 'two', 'app')"});
        write("data/push/1/a.doc", "a");
        write("data/push/3/a.doc", "a");
    }
    static bool exists(const char* path) { return NSFileManager::fileExistsAtPath(file(path)); }
};
}  // namespace

TEST_F(Stores, listAndCountPushMessages) {
    EXPECT_EQ(Utils::getPushMsgCount(), 0);
    EXPECT_FALSE(exists("data/db/pushdata.db"));
    fillMessages();
    const JRef<ArrayList*> read =
        Utils::getPushInfo(newString("select * from pushmessage where appid = ? order by docid"), {"app"});
    ASSERT_EQ(read->length(), 2);
    const auto* first = read->at<PnsPushMsgInfo*>(0);
    EXPECT_EQ(first->title->str() + first->docid->str() + first->operator_->str(), "one1update");
    EXPECT_TRUE(first->isread);
    EXPECT_FALSE(read->at<PnsPushMsgInfo*>(1)->isread);
    EXPECT_EQ(first->hasattach, 0);
    EXPECT_EQ(Utils::getPushInfoCountBySql(newString("select * from pushmessage where isread = 0")), 1);
    EXPECT_EQ(Utils::getPushInfoCountBySql(newString("select broken")), 0);
}

TEST_F(Stores, deletePushMessagesAndNothingElse) {
    fillMessages();
    for (const char* id : {"", "..", "../db", "1' or '1'='1"}) {
        Utils::deletePushMsgByID(newString(id));
        EXPECT_EQ(Utils::getPushMsgCount(), 2) << id;
        EXPECT_TRUE(exists("data/push/1/a.doc")) << id;
    }
    EXPECT_TRUE(Utils::deletePushMsgByID(newString("1")));
    EXPECT_FALSE(exists("data/push/1"));
    EXPECT_TRUE(exists("data/push/3"));
    EXPECT_EQ(Utils::getPushMsgCount(), 1);
    EXPECT_TRUE(Utils::deleteAllPushMsg());
    EXPECT_EQ(Utils::getPushMsgCount(), 0);
    EXPECT_FALSE(exists("data/push"));
    EXPECT_TRUE(Utils::deleteAllPushMsg());  // nothing is left: that is what was asked for
}

TEST_F(Stores, keepPushMessagesOnAFullDisk) {
    fillMessages();
    EXPECT_EQ(Utils::getPushMsgCount(), 2);
    fill("pushdata.db", {"update pushmessage set origin = 'of another user' where docid = '2'"});
    DataBase::bringAllHome();
    const FullDisk full;
    EXPECT_EQ(Utils::getPushMsgCount(), 1);
    EXPECT_FALSE(Utils::deletePushMsgByID(newString("1")));
    EXPECT_FALSE(Utils::deleteAllPushMsg());
    EXPECT_TRUE(exists("data/push/1/a.doc"));
}

TEST_F(Stores, askForThePatternAfterItsTime) {
    RunLoop& loop = RunLoop::main();
    loop.useManualClock();
    const Moment left;
    loop.step(299);
    EXPECT_FALSE(Utils::ispatterntimeout(left));  // no lock was ever set
    fill("system.db3",
         {"create table PqPasswordTable(timeout integer)", "insert into PqPasswordTable values(5)"});
    EXPECT_FALSE(Utils::ispatterntimeout(left));
    loop.step(1);
    EXPECT_TRUE(Utils::ispatterntimeout(left));
    for (const double change : {-3600.0, 3600.0, -86400.0 * 366, 86400.0 * 366}) {
        loop.setDate(loop.date() + change);  // by the user, or by the machine
        EXPECT_TRUE(Utils::ispatterntimeout(left)) << change;
        EXPECT_FALSE(Utils::ispatterntimeout(Moment())) << change;
    }
}

TEST_F(Stores, wipeOnlyWhatIsTheClients) {
    NSUserDefaults& notes = NSUserDefaults::standardUserDefaults();
    const char* const usersNotes[] = {"PUSH POSITION x", "access.camera.notes@acme"};
    for (const char* key : usersNotes) notes.setObject("1", key);
    notes.setObject("1", "RemoteNotificationToken");
    write("data/a.txt", "somebody's");
    Utils::claimStorageRoot();  // the folder was in use before
    EXPECT_FALSE(Utils::doSomethingWhileReciveBomb());
    for (const char* key : usersNotes) EXPECT_EQ(notes.stringForKey(key), "1");
    EXPECT_TRUE(exists("data/a.txt"));

    NSFileManager::removeItem(root());
    NSFileManager::createFolder(root());
    chmod(root().c_str(), 0775);  // as a umask of 002 makes it
    Utils::claimStorageRoot();
    for (const char* key : usersNotes) {
        EXPECT_EQ(notes.stringForKey(key), "") << "they belonged to what somebody has deleted by hand";
        notes.setObject("1", key);
    }
    struct stat folder;
    ASSERT_EQ(stat(root().c_str(), &folder), 0);
    EXPECT_EQ(folder.st_mode & 0777, 0700u);  // other accounts see nothing
    const std::string outside = root() + "-outside/kept.txt";
    NSFileManager::createFolder(root() + "-outside");
    NSFileManager::writeFile(outside, "kept");
    write("apps/app/config.xml", "x");
    SecretStore::keep("VPN password", "secret");
    ASSERT_EQ(symlink((root() + "-outside").c_str(), file("data").c_str()), 0);
    ASSERT_EQ(symlink((root() + "-outside").c_str(), file("apps/link").c_str()), 0);
    EXPECT_FALSE(Utils::checkIsVantroBeenDestroyed());
    EXPECT_TRUE(Utils::doSomethingWhileReciveBomb());
    EXPECT_TRUE(NSFileManager::fileExistsAtPath(outside));
    EXPECT_FALSE(exists("apps") || exists("data"));
    EXPECT_EQ(SecretStore::secret("VPN password"), "");
    for (const char* key : usersNotes) EXPECT_EQ(notes.stringForKey(key), "");
    EXPECT_EQ(notes.stringForKey("RemoteNotificationToken"), "1");
    EXPECT_FALSE(Utils::checkIsVantroBeenDestroyed());
    {
        const FullDisk full;
        Utils::beginWipe();
    }
    EXPECT_TRUE(Utils::checkIsVantroBeenDestroyed());

    write("sys_bomb_tag", "bomb");  // as an interrupted wipe leaves it
    write("data/a.txt", "x");
    EXPECT_TRUE(Utils::checkIsVantroBeenDestroyed());
    EXPECT_TRUE(Utils::doSomethingWhileReciveBomb());
    EXPECT_FALSE(exists("data"));

    // The user has moved it all to a larger disk.
    const std::string larger = root() + "-outside/moved";
    std::filesystem::rename(root(), larger);
    std::filesystem::create_directory_symlink(larger, root());
    Utils::claimStorageRoot();
    write("data/a.txt", "x");
    Utils::beginWipe();
    EXPECT_TRUE(Utils::checkIsVantroBeenDestroyed());
    EXPECT_TRUE(Utils::doSomethingWhileReciveBomb());
    EXPECT_FALSE(exists("data") || Utils::checkIsVantroBeenDestroyed());
    EXPECT_TRUE(NSFileManager::fileExistsAtPath(outside));
}

// A thread has opened it and goes on when the wipe is over.
TEST_F(Stores, wipeWithoutAFileThatIsUnpackedLater) {
    NSFileManager::removeItem(root());
    Utils::claimStorageRoot();
    vantroZipArchive zip;
    write("data/a.txt", "secret");
    ASSERT_TRUE(zip.CreateZipFile(file("data/a.zip")) && zip.addToZip(file("data/a.txt")) &&
                zip.CloseZipFile() && zip.UnzipOpenFile(file("data/a.zip")));
    EXPECT_TRUE(Utils::doSomethingWhileReciveBomb());
    EXPECT_FALSE(zip.UnzipFileTo(file("data/out"), true));
    EXPECT_FALSE(exists("data"));
}

TEST_F(Stores, wipeAllThatIsTheUsersBesideWhatOthersHavePutThere) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can put it there";
    constexpr uid_t User = 12345;
    struct Case {
        const char* what;
        uid_t folder;
        mode_t rights;
        bool isFile;  // what lies in it, else a folder
        uid_t inside;
        bool isDone;
    };
    for (const Case& now : {Case{"manuals for everybody", 0, 0755, true, 0, true},
                            Case{"the place of another disk", 0, 0755, false, User, true},
                            Case{"a folder that he has closed", User, 0, true, User, true},
                            Case{"a file of his own that he can't remove", 0, 0755, true, User, false}}) {
        SCOPED_TRACE(now.what);
        NSFileManager::removeItem(root());
        Utils::claimStorageRoot();
        for (const char* name : {"apps/a/config.xml", "data/db/a.db3", "data/openedcache/a.txt", "later.txt"})
            write(name, "x");
        const std::string folder = file("data/download"), inside = folder + "/inside";
        now.isFile ? write("data/download/inside", "x").empty() : NSFileManager::createFolder(inside);
        const std::string documents = NSFileManager::documentsFolder();
        ASSERT_EQ(chown(documents.c_str(), User, User), 0);
        for (const auto& entry : std::filesystem::recursive_directory_iterator(documents))
            ASSERT_EQ(chown(entry.path().c_str(), User, User), 0);
        ASSERT_EQ(chown(folder.c_str(), now.folder, 0) + chown(inside.c_str(), now.inside, 0), 0);
        ASSERT_EQ(chmod(folder.c_str(), now.rights), 0);

        ASSERT_EQ(seteuid(User), 0);
        const bool isDone = Utils::doSomethingWhileReciveBomb();
        const bool isOwed = Utils::checkIsVantroBeenDestroyed();
        Utils::beginWipe();
        const bool isOwedAgain = Utils::checkIsVantroBeenDestroyed();
        ASSERT_EQ(seteuid(0), 0);
        EXPECT_EQ(isDone, now.isDone);
        EXPECT_EQ(isOwed, !now.isDone);
        EXPECT_TRUE(isOwedAgain) << "whoever gets the device next may lose it, too";
        for (const char* name : {"apps", "data/db", "data/openedcache", "later.txt"})
            EXPECT_FALSE(exists(name)) << name;
    }
}
