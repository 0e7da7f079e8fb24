#include <gtest/gtest.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <optional>

#include "platform/device/DeviceRecord.h"
#include "platform/device/Language.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSUserDefaults.h"
#include "platform/device/PropertyList.h"
#include "platform/device/UIDevice.h"
#include "support/FullDisk.h"

namespace {

/// A folder of its own for each test, with the client's documents in it.
struct Files : testing::Test {
    std::string folder;
    Files() {
        char name[] = "/tmp/kest-files-XXXXXX";
        folder = mkdtemp(name);
        NSFileManager::setDocumentsFolder(folder + "/Documents");
    }
    ~Files() override { NSFileManager::removeItem(folder); }
};

TEST_F(Files, PropertyListsComeBackAsTheyWere) {
    PropertyList list;
    list.set("zeta", "first <&> \r\n中");
    list.set("alpha", PropertyList::Array{1, -2.5, true, NSDate(1388505600), PropertyList::dictionary()});
    list.set("data", NSData(std::string("\0\xff", 2)));
    list.set("empty", "");
    ASSERT_TRUE(list.write(folder + "/a.plist"));
    const PropertyList read = PropertyList::readDictionary(folder + "/a.plist");
    EXPECT_EQ(read, list);
    EXPECT_EQ(read.entries().front().first, "zeta");
    EXPECT_TRUE(PropertyList::parse("<plist><dict><key>a</key></dict></plist>").isNone());
    // What XML can't hold doesn't take the rest along.
    list.set("alpha", "a\xEF\xBF\xBF\xEF\xBF\xBE\x01z\xC3\xED\xA0\x80 \xF0\x9F\x98\x80");
    list.set("b\xEF\xBF\xBF", "2");
    const PropertyList cleaned = PropertyList::parse(list.toXml());
    EXPECT_EQ(cleaned["alpha"].text().substr(0, 2) + cleaned["b"].text(), "az2");
    EXPECT_TRUE(cleaned["alpha"].text().ends_with(" \xF0\x9F\x98\x80"));
    EXPECT_TRUE(PropertyList::parse("<plist><dict><key>a</key><string>cut o").isNone());
}

TEST_F(Files, WhatIsAddedOnAFullDiskIsThereAsAWholeOrNotAtAll) {
    const std::string path = folder + "/rows.csv";
    for (const bool isFull : {true, false}) {
        std::optional<FullDisk> disk;
        if (isFull) disk.emplace(8);
        for (const char* row : {"one\n", "second\n"}) NSFileManager::appendToFile(path, row);
    }
    EXPECT_EQ(NSFileManager::readFile(path).view(), "one\none\nsecond\n");
}

TEST_F(Files, CopyingAndMovingNeverReplaceAnything) {
    const std::string tree = folder + "/tree", copy = folder + "/copy";
    ASSERT_TRUE(NSFileManager::createFolder(tree + "/in/side"));
    ASSERT_TRUE(NSFileManager::writeFile(tree + "/in/b", "1"));
    ASSERT_TRUE(NSFileManager::appendToFile(tree + "/in/b", "2"));
    EXPECT_TRUE(NSFileManager::copyItem(tree, copy));
    EXPECT_FALSE(NSFileManager::copyItem(tree, copy));
    EXPECT_FALSE(NSFileManager::copyItem(tree, tree + "/in/again")) << "it would never end";
    EXPECT_FALSE(NSFileManager::moveItem(tree + "/in/b", copy + "/in/b"));
    EXPECT_TRUE(NSFileManager::moveItem(copy, folder + "/moved"));
    EXPECT_EQ(NSFileManager::readFile(folder + "/moved/in/b").view(), "12");
    EXPECT_EQ(NSFileManager::contentsOfFolder(tree + "/in"), (std::vector<std::string>{"b", "side"}));
    EXPECT_EQ(NSFileManager::contentsOfFolder(folder + "/missing"), std::nullopt);
    EXPECT_TRUE(NSFileManager::readFile(folder + "/missing").isNil());
    EXPECT_FALSE(NSFileManager::removeItem(folder + "/missing"));
    EXPECT_TRUE(NSFileManager::creationDate(tree + "/in/b"));
}

TEST_F(Files, AFinishedFileTakesItsPlaceOnAnotherDisk) {
    char name[] = "/dev/shm/kest-files-XXXXXX";
    struct stat here, there;
    if (!mkdtemp(name)) GTEST_SKIP();
    const std::string disk = name, finished = folder + "/finished", place = disk + "/place";
    ASSERT_EQ(stat(folder.c_str(), &here) + stat(name, &there), 0);
    if (here.st_dev == there.st_dev) std::cerr << "there is no other disk\n";
    for (const char* content : {"first", "second"}) {
        NSFileManager::writeFile(finished, content);
        NSFileManager::writeFile(place + ".~placed", "half of one, as a killed client leaves it");
        EXPECT_TRUE(NSFileManager::putInPlace(finished, place));
        EXPECT_EQ(NSFileManager::readFile(place).view(), content);
        EXPECT_FALSE(NSFileManager::fileExistsAtPath(finished));
    }
    NSFileManager::createFolder(disk + "/folder/in");
    NSFileManager::writeFile(finished, "kept");
    for (const char* wrong : {"/folder", "/missing/place"}) {
        EXPECT_FALSE(NSFileManager::putInPlace(finished, disk + wrong));
        EXPECT_EQ(NSFileManager::readFile(finished).view(), "kept") << wrong;
    }
    EXPECT_EQ(NSFileManager::contentsOfFolder(disk), (std::vector<std::string>{"folder", "place"}));
    NSFileManager::removeItem(disk);
}

TEST_F(Files, NamesMayBeAsLongAsTheDiskTakesThem) {
    std::string name = folder + "/";
    for (int i = 0; i < 84; ++i) name += "关";  // 252 bytes
    EXPECT_TRUE(NSFileManager::writeFile(name, "1"));
    EXPECT_TRUE(NSFileManager::copyItem(name, name + "(1)"));
    EXPECT_EQ(NSFileManager::readFile(name + "(1)").view(), "1");
}

TEST_F(Files, SettingsAndTheDevicesIdStay) {
    NSUserDefaults& defaults = NSUserDefaults::standardUserDefaults();
    defaults.setObject("1.0", "NORMAL_VERSION");
    const std::string id = UIDevice::currentDevice().uniqueGlobalDeviceIdentifier();
    EXPECT_EQ(id.size(), 40u);
    struct stat info;
    ASSERT_EQ(stat((folder + "/Documents/.device-id").c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 0777, 0600u);

    NSFileManager::setDocumentsFolder(folder + "/other");  // another user's client
    EXPECT_EQ(defaults.stringForKey("NORMAL_VERSION"), "");
    EXPECT_NE(UIDevice::currentDevice().uniqueGlobalDeviceIdentifier(), id);
    NSFileManager::setDocumentsFolder(folder + "/Documents/");
    EXPECT_EQ(defaults.stringForKey("NORMAL_VERSION"), "1.0");
    EXPECT_EQ(UIDevice::currentDevice().uniqueGlobalDeviceIdentifier(), id);
}

TEST_F(Files, WithoutAHomeInTheEnvironmentTheUsersOwnCounts) {
    const char* const home = getenv("HOME");
    const char* const data = getenv("XDG_DATA_HOME");
    const std::string homeBefore = home ? home : "", dataBefore = data ? data : "";
    unsetenv("HOME");
    unsetenv("XDG_DATA_HOME");
    NSFileManager::setDocumentsFolder("");
    EXPECT_EQ(NSFileManager::documentsFolder(),
              std::string(getpwuid(geteuid())->pw_dir) + "/.local/share/kestclient/Documents");
    NSFileManager::setDocumentsFolder(folder + "/Documents");
    if (home) setenv("HOME", homeBefore.c_str(), 1);
    if (data) setenv("XDG_DATA_HOME", dataBefore.c_str(), 1);
}

TEST_F(Files, AnExtraFolderReplacesAndAddsResources) {
    NSFileManager::createFolder(folder + "/extra/texts/en");
    NSFileManager::createFolder(folder + "/extra/texts/zh");
    NSFileManager::createFolder(folder + "/extra/owned");
    NSFileManager::writeFile(folder + "/extra/owned/own.xhtml", "own");
    NSFileManager::writeFile(folder + "/outside", "");
    NSFileManager::writeFile(folder + "/extra/settings.plist", "new");
    NSFileManager::createFolder(folder + "/extra/backup/apps.old/tea");
    NSFileManager::writeFile(folder + "/extra/backup/settings.plist", "old");
    NSFileManager::writeFile(folder + "/extra/backup/apps.old/tea/config.xml", "<app/>");
    NSFileManager::writeFile(folder + "/extra/backup/apps.old/tea/leaf.png", "an app's");
    NSFileManager::writeFile(
        folder + "/extra/texts/en/a.strings",
        "/* a note */ \"a.b\" = \"Say \\\"hi\\\"\\n\"; // more\n# x\n\"x\" = \"\n\"y\" = "
        "\"z\"\n\"c\"=\"\\u4e2d\";");
    NSFileManager::writeFile(folder + "/extra/texts/zh/a.strings", "\"a.b\" = \"你好\";");
    NSFileManager::createFolder(folder + "/extra/texts/de");
    NSFileManager::writeFile(folder + "/extra/texts/de/a.strings",
                             "\xEF\xBB\xBF\"a.b\" = \"Hallo\"; \"c\" = \"\";");
    NSFileManager::writeFile(folder + "/extra/start_logo.png", "");
    NSFileManager::writeFile(folder + "/extra/texts/de/sign_de.png", "");
    NSBundle& bundle = NSBundle::mainBundle();
    bundle.setExtraFolder(folder + "/extra/");
    EXPECT_EQ(bundle.pathForResource("own", "xhtml"), folder + "/extra/owned/own.xhtml");
    EXPECT_EQ(bundle.pathForResource("owned/own", "xhtml"), folder + "/extra/owned/own.xhtml");
    EXPECT_EQ(bundle.pathForResource("owned/../../outside"), std::nullopt);
    EXPECT_EQ(bundle.pathForResource("settings", "plist"), folder + "/extra/settings.plist");
    EXPECT_EQ(bundle.pathForResource("leaf", "png"), std::nullopt);
    EXPECT_EQ(bundle.pathForResource("start_logo@2x", "png"), std::nullopt) << "the shipped one";
    EXPECT_EQ(bundle.contentsOfFolder("owned"), std::vector<std::string>{"own.xhtml"});
    const struct {
        const char *language, *key, *text;
    } cases[] = {
        {"en", "a.b", "Say \"hi\"\n"}, {"en", "c", "中"}, {"zh-Hans", "a.b", "你好"},      {"fr", "c", "中"},
        {"de-AT", "a.b", "Hallo"},     {"de", "c", "中"}, {"en", "none.such", "none.such"}};
    for (const auto& row : cases) {
        DeviceRecord::current().languages = {row.language};
        EXPECT_EQ(NSLocalizedString(row.key), row.text) << row.language;
    }
    const struct {
        const char *language, *tag, *sign, *mark;
    } spoken[] = {{"en-GB", "en-us", "sign_eng.png", "mark_eng.png"},
                  {"zh-Hant", "zh-cn", "sign.png", "mark.png"},
                  {"de", "de-de", "sign_de.png", "mark_eng.png"},
                  {"fr", "en-us", "sign_eng.png", "mark_eng.png"}};
    for (const auto& row : spoken) {
        DeviceRecord::current().languages = {row.language};
        EXPECT_EQ(Language::tag(), row.tag);
        EXPECT_EQ(Language::picture("sign_eng.png", "sign.png"), row.sign) << row.language;
        EXPECT_EQ(Language::picture("mark_eng.png", "mark.png"), row.mark) << row.language;
    }
    DeviceRecord::current().languages.clear();
    setenv("LANGUAGE", "de_DE.UTF-8:en", 1);  // as desktops do whose dates follow another country
    EXPECT_EQ(Language::tag(), "de-de");
    unsetenv("LANGUAGE");
    bundle.setExtraFolder("");
    EXPECT_EQ(bundle.pathForResource("own", "xhtml"), std::nullopt);
}

}  // namespace
