// What the client finds and leaves in its storage when it starts, and what programs that embed it can do
// there.
#include <dirent.h>
#include <dlfcn.h>
#include <utime.h>

#include <filesystem>

#include "Classes/app/LaunchArguments.h"
#include "kestclient/KestClientMain.h"
#include "os/base/Texts.h"
#include "os/crypto/FBEncryptorAES.h"
#include "os/crypto/SecretStore.h"
#include "os/db/DataBase.h"
#include "os/db/PushMessages.h"
#include "os/global/AccountGlobal.h"
#include "os/global/Global.h"
#include "os/global/Origin.h"
#include "os/utils/Encodings.h"
#include "os/utils/Wipe.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"
#include "platform/loop/RunLoop.h"
#include "server/Packages.h"
#include "support/FullDisk.h"
#include "support/StorageRoot.h"

class Start : public StorageRoot {
  public:
    Start() : bundle(root() + "-bundle") {
        RunLoop::main().useManualClock();
        ship("setup.xml",
             "<setup><service defaultpath=\"./data/sys/\"><item>logconfig.xhtml</item><item "
             "path=\"./\">apps</item>"
             "</service></setup>");
        ship("apps/shipped@acme/page/a.xhtml", "new");
    }
    ~Start() override {
        KestClientMain::release();
        NSBundle::mainBundle().setExtraFolder("");
        NSFileManager::removeItem(bundle);
    }
    void ship(const std::string& name, const std::string& content) const {
        NSFileManager::createFolder((bundle + "/" + name).substr(0, (bundle + "/" + name).rfind('/')));
        NSFileManager::writeFile(bundle + "/" + name, content);
    }
    void restart() const {
        KestClientMain::release();
        NSBundle::mainBundle().setExtraFolder(bundle);
        KestClientMain::getInstance();
        RunLoop::main().runUntilIdle();
    }
    static std::string setting(const char* key) {
        return PropertyList::readDictionary(file("data/sys/kestsetting.plist"))[key].text();
    }
    static int lockRows() {
        DataBase database;
        database.open(newString("system.db3"), false);
        return database.executeQuery("select * from PqPasswordTable")->length() - 1;
    }
    const std::string bundle;
};

TEST_F(Start, makesItsStorageOnceAndKeepsWhatIsNewer) {
    restart();
    for (const char* folder :
         {"data/sys", "data/db", "data/download", "data/tmp/cache", "data/location", "apps"})
        EXPECT_TRUE(NSFileManager::isFolder(file(folder))) << folder;
    EXPECT_EQ(read("apps/shipped@acme/page/a.xhtml"), "new");
    EXPECT_EQ(lockRows(), 1);

    write("apps/shipped@acme/page/a.xhtml", "edited");
    write("data/tmp/old", "x");
    const std::string unfinished = write("data/sys/kestsetting.plist.~Ab12Cd", "left by a kill");
    restart();
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(unfinished));
    EXPECT_EQ(read("apps/shipped@acme/page/a.xhtml"), "edited");
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/tmp/old")));
    EXPECT_EQ(lockRows(), 1);

    // What the user has removed stays removed.
    EXPECT_EQ(KestClientMain::getInstance()->removeApp("shipped@acme"), 1);
    restart();
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("apps/shipped@acme")));
    write("apps/shipped@acme/map.txt", "a download that came later");
    restart();
    EXPECT_EQ(read("apps/shipped@acme/page/a.xhtml"), "");
    NSFileManager::removeItem(file("data/sys/removedapps/shipped@acme"));
    const struct {
        const char *version, *shipped, *installed;
    } releases[] = {{"1.0", "first", "first"}, {"1.0", "packed anew", ""}, {"1.1", "next", "next"}};
    for (const auto& release : releases) {
        ship("apps/shipped@acme/config.xml", "<config><appid>shipped@acme</appid><version>" +
                                                 std::string(release.version) + "</version></config>");
        ship("apps/shipped@acme/page/a.xhtml", release.shipped);
        restart();
        EXPECT_EQ(read("apps/shipped@acme/page/a.xhtml"), release.installed);
        KestClientMain::getInstance()->removeApp("shipped@acme");
    }
    write("data/sys/removedapps/shipped@acme", "");  // as earlier clients have left it
    for (const char* version : {"1.1", "1.2"}) {
        ship("apps/shipped@acme/config.xml",
             "<config><appid>shipped@acme</appid><version>" + std::string(version) + "</version></config>");
        restart();
        EXPECT_EQ(NSFileManager::fileExistsAtPath(file("apps/shipped@acme")), version == std::string("1.2"));
    }
}

TEST_F(Start, theAppThatTheClientOpensComesBackAlsoWhereSomebodyHasRemovedIt) {
    ship("apps/shipped@acme/config.xml", "<config><appid>shipped@acme</appid></config>");
    ship("applications.zip", standin::zip({{"packed@acme/page/a.xhtml", "new"}}));
    ship(
        "setup.xml",
        R"(<setup><service><item path="./">apps</item><item path="./data/tmp/">applications.zip</item></service></setup>)");
    int version = 10;
    for (const std::string app : {"shipped@acme", "packed@acme"}) {
        const auto startWith = [&](const std::string& home) {
            PropertyList::dictionary({{"Vantro_version", std::to_string(++version)},
                                      {"home", home},
                                      {"preloadapp", "packed@acme:1"}})
                .write(bundle + "/kestsetting.plist");
            restart();
            restart();
            return read("apps/" + app + "/page/a.xhtml");
        };
        EXPECT_EQ(startWith(""), "new") << app;
        EXPECT_TRUE(KestClientMain::getInstance()->removeApp(app));
        write("apps/" + app + "/map.txt", "a download that came later");
        EXPECT_EQ(startWith(""), "") << app;
        EXPECT_EQ(startWith(app), "new") << app;
    }
    // But not where the user himself has chosen it.
    const auto choose = [](const std::string& home) {
        PropertyList settings = PropertyList::readDictionary(file("data/sys/kestsetting.plist"));
        settings.set("home", home);
        settings.write(file("data/sys/kestsetting.plist"));
    };
    NSFileManager::removeItem(bundle + "/kestsetting.plist");
    choose("shipped@acme");
    EXPECT_TRUE(KestClientMain::getInstance()->removeApp("shipped@acme"));
    restart();
    restart();
    EXPECT_EQ(setting("home"), "shipped@acme");
    EXPECT_EQ(read("apps/shipped@acme/page/a.xhtml"), "");
}

// On disks that can't exchange two folders at once.
TEST_F(Start, anAppIsThereAlsoWhenItsUpdateWasCutShortBetweenTheOldAndTheNew) {
    write("apps/.former_notes@acme/mine.db", "old");
    write("apps/.former_list@acme/mine.db", "old");
    write("apps/list@acme/mine.db", "new");
    restart();
    EXPECT_EQ(read("apps/notes@acme/mine.db") + read("apps/list@acme/mine.db"), "oldnew");
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("apps/.former_list@acme")));
}

TEST_F(Start, anAppThatDoesNotFitLeavesTheRoomThatThereWas) {
    std::string told;
    DamagedFiles::setTeller([&told](const std::string& text) { told += text; });
    restart();
    ship("apps/films@acme/page/a.xhtml", "new");
    {
        const FullDisk disk;
        restart();
    }
    EXPECT_NE(told.find("could not store all of its files"), std::string::npos) << told;
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("data/tmp/shipped/films@acme")));
    restart();
    EXPECT_EQ(read("apps/films@acme/page/a.xhtml"), "new");
    DamagedFiles::setTeller(nullptr);
}

TEST_F(Start, theUserMayWriteIntoWhatCameFromAProtectedFolder) {
    ship("setup.xml",
         "<setup><service><item path='./'>apps</item><item "
         "path='./data/db/'>stock.db3</item></service></setup>");
    ship("stock.db3", "rows");
    for (const char* name : {"apps/shipped@acme/page/a.xhtml", "stock.db3"})
        std::filesystem::permissions(bundle + "/" + name, std::filesystem::perms::owner_read);
    restart();
    for (const char* name : {"apps/shipped@acme/page/a.xhtml", "data/db/stock.db3"})
        EXPECT_NE(std::filesystem::status(file(name)).permissions() & std::filesystem::perms::owner_write,
                  std::filesystem::perms::none)
            << name;
}

TEST_F(Start, anAppThatIsListedTwiceKeepsNoOtherAway) {
    ship("setup.xml",
         "<setup><service><item path='./'>apps/shipped@acme</item><item "
         "path='./'>apps</item></service></setup>");
    ship("apps/tea@acme/page/a.xhtml", "tea");
    restart();
    EXPECT_EQ(read("apps/shipped@acme/page/a.xhtml") + read("apps/tea@acme/page/a.xhtml"), "newtea");
}

TEST_F(Start, aFolderWithoutFilesKeepsNoOtherAppAway) {
    NSFileManager::createFolder(bundle + "/apps/begun@acme/images");
    restart();
    EXPECT_EQ(read("apps/shipped@acme/page/a.xhtml"), "new");
}

// "cp config.xml apps/notes@acme" makes one where that folder is missing.
TEST_F(Start, aFileThatIsCalledLikeAnAppTakesNoAppsPlace) {
    write("apps/notes@acme/photo.jpg", "the user's");
    ship("apps/notes@acme", "<config/>");
    restart();
    EXPECT_EQ(read("apps/notes@acme/photo.jpg"), "the user's");
    EXPECT_EQ(read("apps/shipped@acme/page/a.xhtml"), "new");
}

/// The disk fails so many times in a row to list what lies below the folder.
static struct {
    std::string folder;
    int first = 0, faults = 0, listings = 0;
} badDisk;

extern "C" dirent* readdir(DIR* folder) {
    std::error_code error;
    if (badDisk.faults > 0 &&
        std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(dirfd(folder)), error)
            .string()
            .starts_with(badDisk.folder)) {
        const int number = ++badDisk.listings - badDisk.first;
        if (number >= 0 && number < badDisk.faults) return errno = EIO, nullptr;
    }
    return reinterpret_cast<dirent* (*)(DIR*)>(dlsym(RTLD_NEXT, "readdir"))(folder);
}

// A disk may fail once. A folder that is closed to the user always does.
TEST_F(Start, aShippedFolderThatIsEmptyOrCannotBeListedTakesNothingAway) {
    ship("setup.xml",
         "<setup><service defaultpath='./'><item>apps/shipped@acme</item><item>forms</item>"
         "<item>plans</item></service></setup>");
    ship("forms/order.txt", "new");
    ship("keys/own.plist", "new");
    NSFileManager::createFolder(bundle + "/plans");
    const auto state = [] {
        std::string all;
        for (const char* name : {"apps/shipped@acme/page/a.xhtml", "apps/shipped@acme/page/b.xhtml",
                                 "forms/order.txt", "forms/mine.txt", "plans/mine.txt"})
            all += read(name) + " ";
        return all;
    };
    ship("apps/shipped@acme/page/b.xhtml", "new");
    DamagedFiles::setTeller([](const std::string&) {});  // that not all could be stored
    for (const int faults : {1, 1000}) {
        bool hasFailed = true;
        for (int at = 1; hasFailed; at += faults > 1 ? 10 : 1) {
            for (const char* folder : {"apps", "forms", "data/sys/shipped"})
                NSFileManager::removeItem(file(folder));
            write("forms/mine.txt", "mine");
            write("plans/mine.txt", "mine");
            for (const char* installed : {"new new new mine mine ", "edited new new mine mine "}) {
                badDisk = {bundle, at, faults};
                restart();
                hasFailed = badDisk.listings >= at;
                badDisk = {};
                if (faults > 1) restart();
                EXPECT_EQ(state(), installed) << faults << " at " << at;
                EXPECT_TRUE(NSBundle::mainBundle().pathForResource("own.plist")) << faults << " at " << at;
                write("apps/shipped@acme/page/a.xhtml", "edited");
            }
        }
    }
    DamagedFiles::setTeller(nullptr);
}

TEST_F(Start, aShippedAppIsWhollyTheNewerOfTwo) {
    // Its folder may be a link to where its author works.
    std::filesystem::rename(bundle + "/apps/shipped@acme", root() + "-work");
    std::filesystem::create_directory_symlink(root() + "-work", bundle + "/apps/shipped@acme");
    const auto describe = [](const char* version) {
        return "<config><appid>shipped@acme</appid><version>" + std::string(version) + "</version></config>";
    };
    const auto state = [] {
        DataBase entries;
        entries.openOwnFile(file("apps/shipped@acme/entries.db3"), false);
        const std::string app = read("apps/shipped@acme/config.xml");
        return app.substr(app.find("<version>") + 9, 3) + " " + read("apps/shipped@acme/page/a.xhtml") + " " +
               read("apps/shipped@acme/list.txt") + " " +
               (entries.isTableExit(newString("mine")) ? "mine" : "");
    };
    const struct {
        const char* shippedVersion;  // none: the same release starts once more
        const char* shippedPage;
        const char* installedVersion;  // by the server, before the start
        const char* result;
    } steps[] = {{"1.1", "a", nullptr, "1.1 a bread "},
                 {nullptr, nullptr, nullptr, "1.1 a  mine"},  // what it has made of its files stays
                 {"1.1", "changed", nullptr, "1.1 changed bread mine"},
                 {"1.2", "b", "1.3", "1.3 server bread mine"},
                 {"1.3", "c", nullptr, "1.3 c bread mine"},
                 {"1.4", "d", nullptr, "1.4 d bread mine"}};
    // Packages and installers keep the dates of files, which may be older than the last start.
    const utimbuf past{1000, 1000};
    for (const auto& step : steps) {
        if (step.installedVersion) {
            write("apps/shipped@acme/config.xml", describe(step.installedVersion));
            write("apps/shipped@acme/page/a.xhtml", "server");
        }
        if (step.shippedVersion) {
            DataBase().openOwnFile(bundle + "/apps/shipped@acme/entries.db3", true);
            ship("apps/shipped@acme/config.xml", describe(step.shippedVersion));
            ship("apps/shipped@acme/page/a.xhtml", step.shippedPage);
            ship("apps/shipped@acme/list.txt", "bread");
            for (const char* name : {"config.xml", "page/a.xhtml", "list.txt"})
                utime((bundle + "/apps/shipped@acme/" + name).c_str(), &past);
        }
        restart();
        EXPECT_EQ(state(), step.result);
        if (&step != steps) continue;
        write("apps/shipped@acme/list.txt", "");  // bread was the last line
        DataBase entries;
        entries.openOwnFile(file("apps/shipped@acme/entries.db3"), true);
        EXPECT_TRUE(entries.executeUpdate("create table mine(a)"));
    }
}

TEST_F(Start, unpacksADeploymentsArchiveBesideTheShippedApps) {
    ship(
        "setup.xml",
        R"(<setup><service><item path="./">apps</item><item path="./data/tmp/">applications.zip</item></service></setup>)");
    ship("applications.zip",
         standin::zip({{"own@acme/config.xml", "<config/>"}, {"start@acme/config.xml", "<start/>"}}));
    PropertyList::dictionary({{"isAddAppOnly", "true"}}).write(bundle + "/kestsetting.plist");
    restart();
    const auto apps = [] {
        return read("apps/own@acme/config.xml") + read("apps/shipped@acme/page/a.xhtml") +
               read("apps/start@acme/config.xml");
    };
    EXPECT_EQ(apps(), "<config/>new<start/>");

    NSFileManager::removeItem(file("apps/start@acme"));
    restart();
    EXPECT_EQ(apps(), "<config/>new") << "what the user has removed stays away";
    write("data/sys/shipped/unfinished", "");
    restart();
    EXPECT_EQ(apps(), "<config/>new<start/>") << "the client was killed between the two";

    NSFileManager::removeItem(file("apps"));
    badDisk = {file("data/tmp/apps/own@acme"), 1, 1000};
    restart();
    EXPECT_EQ(apps(), "new<start/>");
    badDisk = {};
    restart();
    EXPECT_EQ(apps(), "<config/>new<start/>") << "it comes once the disk can be read";
}

TEST_F(Start, anAppOfTheArchiveIsReplacedOnlyWhenTheListNamesAHigherVersion) {
    ship("setup.xml",
         R"(<setup><service><item path="./data/tmp/">applications.zip</item></service></setup>)");
    const auto deploy = [this](const char* addsOnly, const char* version, const char* page) {
        // An app needn't tell its version.
        ship("applications.zip",
             standin::zip({{"tea@acme/config.xml", "<config><appid>tea@acme</appid></config>"},
                           {"tea@acme/list.txt", page}}));
        PropertyList::dictionary(
            {{"isAddAppOnly", addsOnly}, {"preloadapp", "Tea@acme:" + std::string(version)}})
            .write(bundle + "/kestsetting.plist");
        restart();
    };
    const auto files = [] {
        return read("apps/tea@acme/list.txt") + " " + read("apps/tea@acme/photos/1.jpg");
    };
    for (const char* addsOnly : {"false", "true"}) {
        KestClientMain::release();
        NSFileManager::removeItem(root());
        deploy(addsOnly, "1.1", "first");
        EXPECT_EQ(files(), "first ");
        write("apps/tea@acme/list.txt", "changed");
        write("apps/tea@acme/photos/1.jpg", "photo");
        restart();
        EXPECT_EQ(files(), "changed photo") << addsOnly;
        deploy(addsOnly, "1.2", "second");
        EXPECT_EQ(files(), "second photo") << addsOnly;
    }
}

TEST_F(Start, recordsThatWereJustBeingMadeAreNotTakenForDamagedOnes) {
    std::string told;
    DamagedFiles::setTeller([&told](const std::string& text) { told += text; });
    for (const std::string name : {"system.db3", "pushdata.db"}) {
        write("data/db/" + name, "");
        write("data/db/" + name + "-journal", std::string(512, 'x'));
    }
    restart();
    EXPECT_EQ(told, "");
    EXPECT_EQ(lockRows(), 1);
    DamagedFiles::setTeller(nullptr);
}

TEST_F(Start, aNewClientBringsItsSettingsAndKeepsTheUser) {
    struct Case {
        const char* stored;
        const char* shipped;
        const char* shippedCode;
        const char* result;  // version, enterprise code, phone
    };
    for (const Case& c :
         {Case{"1.9", "1.10", "", "1.10 acme 555"}, Case{"1.9", "1.10", "new", "1.10 new 555"},
          Case{"1.10", "1.10", "new", "1.10 acme 555"}, Case{"2.0", "1.10", "new", "2.0 acme 555"}}) {
        PropertyList stored, shipped;
        for (const auto& [key, value] :
             {std::pair("Vantro_version", c.stored), {"ec", "acme"}, {"phone", "555"}})
            stored.set(key, value);
        for (const auto& [key, value] :
             {std::pair("Vantro_version", c.shipped), {"ec", c.shippedCode}, {"phone", "0"}})
            shipped.set(key, value);
        NSFileManager::createFolder(file("data/sys"));
        stored.write(file("data/sys/kestsetting.plist"));
        shipped.write(bundle + "/kestsetting.plist");
        restart();
        EXPECT_EQ(setting("Vantro_version") + " " + setting("ec") + " " + setting("phone"), c.result)
            << c.stored;
    }
}

TEST_F(Start, anUpdateLeavesTheUserTheServerThatHeHasTypedIn) {
    const auto list = [](std::initializer_list<std::pair<const char*, const char*>> entries) {
        PropertyList made;
        for (const auto& [key, value] : entries) made.set(key, value);
        return made;
    };
    const PropertyList stored = list({{"Vantro_version", "1.0"},
                                      {"Http ip", "mine.acme"},
                                      {"Http port", "9001"},
                                      {"Http usessl", "true"},
                                      {"uaaurl", "mine.acme:9001"},
                                      {"PUSH ip", "push.acme"},
                                      {"PUSH port", "7"},
                                      {"PUSH interval", "30"},
                                      {"home", "tea@acme"},
                                      {"savecacheDays", "9"}});
    const struct {
        const char *shippedServer, *result;
    } cases[] = {{"", "2.0 mine.acme 9001 true mine.acme:9001 push.acme 7 300 tea@acme 9"},
                 {"new.acme", "2.0 new.acme 8001   push.acme 7 300 tea@acme 9"}};
    for (const auto& c : cases) {
        NSFileManager::createFolder(file("data/sys"));
        NSFileManager::removeItem(file("data/sys/shipped"));  // of a client that kept nothing there
        stored.write(file("data/sys/kestsetting.plist"));
        list({{"Vantro_version", "2.0"},
              {"Http ip", c.shippedServer},
              {"Http port", "8001"},
              {"PUSH port", "8388"},
              {"PUSH interval", "300"},
              {"savecacheDays", "3"}})
            .write(bundle + "/kestsetting.plist");
        restart();
        std::string result;
        for (const char* key : {"Vantro_version", "Http ip", "Http port", "Http usessl", "uaaurl", "PUSH ip",
                                "PUSH port", "PUSH interval", "home", "savecacheDays"})
            result += (result.empty() ? "" : " ") + setting(key);
        EXPECT_EQ(result, c.result);
    }
}

/// Companies make their settings file from that of a device that is set up already.
TEST_F(Start, aCopiedSettingsFileDoesNotTellWhichMessagesHaveCome) {
    const auto release = [&](const char* version) {
        PropertyList copied;
        for (const auto& [key, value] :
             {std::pair("Vantro_version", version), {"Http ip", "acme.example"}, {"PUSH DOC ID", version}})
            copied.set(key, value);
        copied.write(bundle + "/kestsetting.plist");
        restart();
    };
    release("50");
    EXPECT_EQ(Utils::pushPosition()->str(), "0");
    Utils::keepPushPosition(newString("7"));
    release("60");
    EXPECT_EQ(Utils::pushPosition()->str(), "7");
    // An earlier client has taken the copied number over, and no message has come since.
    const std::string last = file("data/sys/shipped/kestsetting.plist");
    PropertyList shipped = PropertyList::readDictionary(last);
    shipped.set("PUSH DOC ID", "7");
    shipped.write(last);
    release("70");
    EXPECT_EQ(Utils::pushPosition()->str(), "7");
}

/// What devices keep of a server bears a mark that an update mustn't change.
TEST_F(Start, aServerKeepsItsMarkWithAnotherPortForHttps) {
    const auto with = [](const char* version, const char* port, const char* httpsPort) {
        PropertyList made;
        for (const auto& [key, value] : {std::pair("Vantro_version", version),
                                         {"Http ip", "Acme.example"},
                                         {"Http port", port},
                                         {"Http sslport", httpsPort}})
            made.set(key, value);
        return made;
    };
    NSFileManager::createFolder(file("data/sys/shipped"));
    for (const char* name : {"data/sys/kestsetting.plist", "data/sys/shipped/kestsetting.plist"})
        with("1.0", "8001", "8444").write(file(name));
    const struct {
        const char *version, *port, *httpsPort, *marked;
    } releases[] = {{"2.0", "8001", "443", "8001 8444"},
                    {"3.0", "8002", "443", "8002 443"},
                    {"4.0", "8002", "444", "8002 443"},
                    {"5.0", "8001", "445", "8001 8444"}};
    for (const auto& release : releases) {
        with(release.version, release.port, release.httpsPort).write(bundle + "/kestsetting.plist");
        restart();
        EXPECT_EQ(setting("Http sslport"), release.httpsPort);
        EXPECT_EQ(Origin::inForce(),
                  Utils::md5(newString("acme.example " + std::string(release.marked) + "\n\n\n"))->c_str())
            << release.version;
    }
}

TEST_F(Start, theServerNamedOnTheCommandLineIsInForceAtOnceAlsoInANewRelease) {
    LaunchArguments arguments;
    arguments.server = arguments.demoServer = "http://127.0.0.1:9";
    for (const char* release : {"1.0", "2.0"}) {
        for (const std::string name : {"kestsetting", "kestsetting_demo"}) {
            PropertyList shipped;
            for (const auto& [key, value] : {std::pair("Vantro_version", release), {"Http ip", release}})
                shipped.set(key, value);
            shipped.write(bundle + "/" + name + ".plist");
        }
        KestClientMain::release();
        NSBundle::mainBundle().setExtraFolder(bundle);
        arguments.apply();
        restart();
        for (const std::string name : {"kestsetting", "kestsetting_demo"}) {
            const auto settings = PropertyList::readDictionary(file("data/sys/" + name + ".plist"));
            EXPECT_EQ(settings["Http ip"].text() + " " + settings["Http port"].text(), "127.0.0.1 9")
                << name << " " << release;
        }
        EXPECT_EQ(setting("Vantro_version"), release);
    }
}

TEST_F(Start, aStartWithoutTheCompanysFilesTakesNoSettingsAway) {
    const auto settings = [] {
        return setting("Http ip") + " " + setting("ec") + " " + setting("savecacheDays");
    };
    PropertyList company;
    for (const auto& [key, value] : {std::pair("Vantro_version", "1"),
                                     {"Http ip", "acme.example"},
                                     {"ec", "acme"},
                                     {"savecacheDays", "90"}})
        company.set(key, value);
    company.write(bundle + "/kestsetting.plist");
    restart();
    EXPECT_EQ(settings(), "acme.example acme 90");

    write("mistake/kestsetting.plist",
          "<plist><dict><key>Map tiles</key><string>a&b</string></dict></plist>");
    for (const std::string& folder : {std::string(), file("gone"), file("mistake")}) {
        KestClientMain::release();
        NSBundle::mainBundle().setExtraFolder(folder);
        KestClientMain::getInstance();
        RunLoop::main().runUntilIdle();
        EXPECT_EQ(settings(), "acme.example acme 90") << folder;
    }
    company.set("Vantro_version", "2");
    company.set("ec", "new");
    company.write(bundle + "/kestsetting.plist");
    restart();
    EXPECT_EQ(settings(), "acme.example new 90");
}

/// Somebody has looked whether the client runs before the company's folder was there.
TEST_F(Start, aCompanysFirstFileCountsHoweverLowItsNumber) {
    restart();
    for (const auto& [version, code, result] :
         {std::tuple("3", "first", "first"), {"2", "old", "first"}, {"4", "new", "new"}}) {
        PropertyList company;
        for (const auto& [key, value] :
             {std::pair("Vantro_version", version), {"Http ip", "acme.example"}, {"ec", code}})
            company.set(key, value);
        company.write(bundle + "/kestsetting.plist");
        restart();
        EXPECT_EQ(setting("Http ip") + " " + setting("ec"), "acme.example " + std::string(result)) << version;
    }
}

// The engine takes a missing address for a machine on the internet.
TEST_F(Start, asksForTheServerThatTheCompanysFileDoesNotName) {
    const std::string whole =
        "<plist><dict><key>Http ip</key><string>acme.example</string>"
        "<key>ec</key><string>M&amp;C</string></dict></plist>";
    for (const auto& [find, mistake] : {std::pair("&amp;", "&"), {"</dict>", ""}, {"Http ip", "HTTP ip"}}) {
        ship("kestsetting.plist", replaced(whole, find, mistake));
        restart();
        EXPECT_EQ(Global::getGlobal()->getOaSetInfo()->ip_->str(), "") << mistake;
        ship("kestsetting.plist", whole);
        restart();
        EXPECT_EQ(setting("Http ip") + " " + setting("ec"), "acme.example M&C") << mistake;
        KestClientMain::release();
        NSFileManager::removeItem(file("data/sys"));
    }
}

TEST_F(Start, aReleaseTakesBackItsOwnSettingsOnly) {
    const struct {
        const char *what, *key, *last, *set, *next, *result;
        const char* ofDemoCentre = nullptr;  // where that is another one
    } cases[] = {{"what he has set stays", "savecacheDays", "3", "90", "3", "90"},
                 {"also where the release names none", "home", "tea@acme", "notes@acme", "", "notes@acme"},
                 {"what he has left moves on", "savecacheDays", "3", "3", "5", "5"},
                 {"a new value counts for all", "savecacheDays", "3", "90", "5", "5", "90"},
                 {"a start app goes as it came", "home", "tea@acme", "tea@acme", "", ""},
                 {"his server keeps its port", "Http port", "8001", "9001", "8001", "9001"},
                 {"the shipped one changes it", "Http port", "8001", "8001", "8002", "8002"},
                 {"for all who use that server", "Http port", "8001", "9001", "8002", "8002", "9001"},
                 {"what was read as another is none of his", "Http usessl", "TRUE", "false", "true", "true"}};
    int version = 1;
    const auto shipSettings = [&](const std::string& name, const char* key, const char* value) {
        PropertyList settings;
        settings.set("Vantro_version", std::to_string(++version));
        settings.set("Http ip", "acme.example");
        settings.set(key, value);
        settings.write(bundle + "/" + name);
    };
    for (const std::string name : {"kestsetting.plist", "kestsetting_demo.plist"}) {
        for (const auto& c : cases) {
            NSFileManager::removeItem(file("data/sys/" + name));
            shipSettings(name, c.key, c.last);
            restart();
            PropertyList settings = PropertyList::readDictionary(file("data/sys/" + name));
            EXPECT_EQ(settings[c.key].text(), c.last) << c.what;
            settings.set(c.key, c.set);
            settings.write(file("data/sys/" + name));
            shipSettings(name, c.key, c.next);
            restart();
            const bool isOther = c.ofDemoCentre && name != "kestsetting.plist";
            EXPECT_EQ(PropertyList::readDictionary(file("data/sys/" + name))[c.key].text(),
                      isOther ? c.ofDemoCentre : c.result)
                << name << ": " << c.what;
        }
    }
}

TEST_F(Start, damagedFilesAreSetAsideAndTold) {
    std::string told;
    DamagedFiles::setTeller([&told](const std::string& text) { told += text; });
    const std::string deep = [] {
        std::string text = "<plist>", end;
        for (int i = 0; i < 50000; ++i) text += "<array>", end += "</array>";
        return text + end + "</plist>";
    }();
    const std::string description = "<config><appid>notes@acme</appid></config>";
    write("apps/notes@acme/config.xml", description);
    restart();
    SecretStore::keep("password", "secret");
    const std::string documents = NSFileManager::documentsFolder();
    const struct {
        std::string path, damage, word;
        bool isLink = false;  // to the damage
    } cases[] = {{file("data/sys/kestsetting.plist"), "", "address of your server"},
                 {file("data/sys/kestsetting.plist"), deep, "address of your server"},
                 {file("data/sys/deviceaddress.plist"), "<plist><dict>", "register again"},
                 {file("data/db/system.db3"), std::string(9000, 'x'), "pattern lock is off"},
                 {file("data/db/system.db3"), "", "pattern lock is off"},
                 {file("apps/notes@acme/config.xml"), description.substr(0, 34), "“notes”"},
                 {documents + "/.secrets.plist", std::string(50, '\0'), "passwords"},
                 {documents + "/.device-id", "cut", "register again"},
                 // Fails to be read like a file on a bad part of the disk.
                 {file("data/sys/kestsetting.plist"), "/proc/self/mem", "address of your server", true},
                 {file("data/sys/deviceaddress.plist"), "/proc/self/mem", "register again", true},
                 {file("data/db/system.db3"), "/proc/self/mem", "pattern lock is off", true},
                 {documents + "/.secrets.plist", "/proc/self/mem", "passwords", true},
                 {documents + "/.device-id", "/proc/self/mem", "register again", true}};
    for (const auto& c : cases) {
        KestClientMain::release();
        NSFileManager::removeItem(c.path);
        if (c.isLink)
            std::filesystem::create_symlink(c.damage, c.path);
        else
            ASSERT_TRUE(NSFileManager::writeFile(c.path, c.damage)) << c.path;
        told.clear();
        restart();
        SecretStore::secret("password");
        RunLoop::main().runUntilIdle();
        EXPECT_NE(told.find(c.word), std::string::npos) << c.path << ": " << told;
        const std::string aside = c.path + ".damaged";
        EXPECT_EQ(c.isLink ? std::filesystem::read_symlink(aside).string()
                           : std::string(NSFileManager::readFile(aside).view()),
                  c.damage)
            << c.path;
        NSFileManager::removeItem(c.path + ".damaged");
        told.clear();
        restart();
        EXPECT_EQ(told, "") << c.path << " is sound again";
    }
    EXPECT_EQ(lockRows(), 1);
    DamagedFiles::setTeller(nullptr);
}

TEST_F(Start, anEndlessViewAmongTheClientsRecordsHangsNoStart) {
    restart();
    {
        DataBase database;
        ASSERT_TRUE(database.open(newString("system.db3"), false));
        database.executeUpdate("drop table PqPasswordTable");
        EXPECT_TRUE(database.executeUpdate(
            "create view PqPasswordTable as with recursive n(i) as (select 1 union all select i + 1 from n) "
            "select i from n"));
    }
    restart();
    EXPECT_EQ(lockRows(), 1);
}

TEST_F(Start, cutCopiesOfShippedFilesAreMadeAnewAndChangedOnesStay) {
    restart();
    const std::string own = file("data/sys/logconfig.xhtml"), whole = read("data/sys/logconfig.xhtml");
    const auto date = std::filesystem::last_write_time(own);
    for (const bool isChanged : {false, true}) {
        write("data/sys/logconfig.xhtml", whole.substr(0, 20));
        if (!isChanged) std::filesystem::last_write_time(own, date);
        restart();
        EXPECT_EQ(read("data/sys/logconfig.xhtml"), isChanged ? whole.substr(0, 20) : whole);
    }
}

TEST_F(Start, anAppsDescriptionMayBeginWithComments) {
    const std::string config = "<config><appid>notes@acme</appid></config>";
    for (const char* before :
         {"<!-- Questions to <help@acme.example> -->", "<!-- a <- b -->", "<!--><?-->\n<!-- > -->",
          "<?xml version=\"1.0\"?><!-- </x> --><!DOCTYPE config>"}) {
        write("apps/notes@acme/config.xml", before + config);
        restart();
        EXPECT_EQ(read("apps/notes@acme/config.xml"), before + config);
        EXPECT_TRUE(KestClientMain::getInstance()->isAppExist("Notes@ACME"));
        EXPECT_TRUE(std::ranges::any_of(KestClientMain::getInstance()->getVantroAppInfos(),
                                        [](const auto& app) { return app.appId == "notes@acme"; }))
            << before;
    }
    for (const char* cut :
         {"", "<!-- <config></config>", "<?xml version='1.0'?>", "<config><appid>notes@acme<"}) {
        write("apps/notes@acme/config.xml", cut);
        restart();
        EXPECT_FALSE(KestClientMain::getInstance()->isAppExist("notes@acme")) << cut;
    }
}

TEST_F(Start, whatLiesInPlaceOfItsOwnFilesIsSetAside) {
    restart();
    const std::string own = file("data/sys/logconfig.xhtml"), content = read("data/sys/logconfig.xhtml");
    ASSERT_FALSE(content.empty());
    NSFileManager::removeItem(own);
    NSFileManager::createFolder(own + "/folder");
    KestClientMain::release();
    NSFileManager::removeItem(file("data/db"));
    write("data/db", "no folder");
    restart();
    EXPECT_EQ(read("data/sys/logconfig.xhtml"), content);
    EXPECT_EQ(lockRows(), 1);

    write("data/sys/logconfig.xhtml", std::string(2 * content.size(), '\0'));
    restart();
    EXPECT_EQ(read("data/sys/logconfig.xhtml"), content);
}

TEST_F(Start, aRootThatWasFilledBeforeCanBeWipedInTheSameRun) {
    write("apps/deployed@acme/config.xml", "<config/>");
    restart();
    const std::string secrets = NSFileManager::documentsFolder() + "/.secrets.plist.damaged2";
    NSFileManager::writeFile(secrets, "set aside");
    EXPECT_TRUE(Utils::doSomethingWhileReciveBomb());
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(secrets));
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("apps/deployed@acme")));
}

TEST_F(Start, installsPackagesOnlyIntoTheirOwnFolder) {
    restart();
    write("old.txt", "old");
    const std::string package = file("app.zip");
    write("new/config.xml", "<config/>");
    vantroZipArchive archive;
    ASSERT_TRUE(archive.CreateZipFile(package) && archive.addToZip(file("new/config.xml")) &&
                archive.CloseZipFile());

    KestClientMain& client = *KestClientMain::getInstance();
    write("apps/notes@acme/page/kept.xhtml", "kept");
    EXPECT_TRUE(client.upadateApp("notes@acme", 0, package));
    EXPECT_EQ(read("apps/notes@acme/page/kept.xhtml") + read("apps/notes@acme/config.xml"), "kept<config/>");

    write("broken.zip", "no archive");
    for (const char* id : {"../data", "", ".", "notes@acme/page"})
        EXPECT_FALSE(client.upadateApp(id, 1, package)) << id;
    EXPECT_FALSE(client.upadateApp("notes@acme", 1, file("broken.zip")));
    EXPECT_EQ(read("apps/notes@acme/page/kept.xhtml"), "kept");

    EXPECT_TRUE(client.upadateApp("notes@acme", 1, package));
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("apps/notes@acme/page/kept.xhtml")));
    for (const char* leftover : {"notes@acme.new", "notes@acme.old"})
        EXPECT_FALSE(NSFileManager::fileExistsAtPath(file(std::string("apps/") + leftover)));
}

TEST_F(Start, readsTheRegistrationOfItsEnterprise) {
    // In a process of its own, as the file is read once.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto tell = [this] {
        const auto page = FBEncryptorAES::AES256EncryptString(
            "<r><ec>acme</ec><registeredstatus>x</registeredstatus><name check='1'>Ann</name></r>",
            AccountGlobal::registerKey());
        PropertyList registrations;
        registrations.set("acme", page.value());
        registrations.write(write("data/sys/register.plist", ""));
        restart();
        AccountGlobal& account = *AccountGlobal::getAccountGlobal();
        for (const char* enterprise : {"acme", "other"}) {
            Global::getGlobal()->getOaSetInfo()->ec_ = newString(enterprise);
            if (isEmpty(account.getRegisterInfo()->ec)) account.initRegisterDom();
            const Register& record = *account.getRegisterInfo();
            std::fprintf(stderr, "[%s %d %d]", record.name->c_str(), record.registeredstatus,
                         record.checksName);
        }
        NSFileManager::removeItem(NSFileManager::documentsFolder());
        _exit(0);
    };
    EXPECT_EXIT(tell(), testing::ExitedWithCode(0), R"(\[Ann -1 1\]\[ -1 1\])");
}
