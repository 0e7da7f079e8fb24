#include <sys/stat.h>
#include <unistd.h>
#include <zip.h>

#include <filesystem>
#include <future>
#include <thread>

#include "os/utils/Archives.h"
#include "os/zip/vantroZipArchive.h"
#include "platform/device/DeviceRecord.h"
#include "platform/loop/RunLoop.h"
#include "tests/support/StorageRoot.h"

namespace {
struct Archives : StorageRoot {
    /// An archive whose entries all hold "new", by any name.
    static std::string archiveOf(std::initializer_list<std::string> names, unsigned mode = 0644) {
        const std::string path = file("made.zip");
        zipFile zip = zipOpen64(path.c_str(), APPEND_STATUS_CREATE);
        for (const std::string& name : names) {
            zip_fileinfo info{};
            info.external_fa = static_cast<uLong>(mode) << 16;
            zipOpenNewFileInZip(zip, name.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 1);
            zipWriteInFileInZip(zip, "new", 3);
            zipCloseFileInZip(zip);
        }
        zipClose(zip, nullptr);
        return path;
    }
    static bool unpack(const std::string& archive, const std::string& folder,
                       const std::string& password = "", bool overWrite = true) {
        vantroZipArchive zip;
        zip.setPassword(password);
        return zip.UnzipOpenFile(archive) && zip.UnzipFileTo(folder, overWrite);
    }
    static bool exists(const std::string& path) { return NSFileManager::fileExistsAtPath(path); }
};
}  // namespace

TEST_F(Archives, packAndUnpackWithAndWithoutPassword) {
    write("in/a.txt", "first");
    write("in/sub/中文.txt", std::string(200'000, 'x'));
    write("in/empty", "");
    for (const std::string password : {"", "secret"}) {
        vantroZipArchive zip;
        zip.setPassword(password);
        ASSERT_TRUE(zip.CreateZipFile(file("out.zip")) && zip.addToZip(file("in")) && zip.CloseZipFile());
        ASSERT_TRUE(unpack(file("out.zip"), file("out" + password), password));
        EXPECT_EQ(read("out" + password + "/a.txt"), "first");
        EXPECT_EQ(read("out" + password + "/sub/中文.txt").size(), 200'000u);
        EXPECT_TRUE(exists(file("out" + password + "/empty")));
    }
    EXPECT_FALSE(unpack(file("out.zip"), file("locked"), "wrong"));
    EXPECT_FALSE(exists(file("locked")));
}

TEST_F(Archives, holdTheBeginningOfAFileThatGrowsMeanwhile) {
    const std::string path = write("log", std::string(8 << 20, 'a'));
    for (const std::string password : {"", "secret"}) {
        std::jthread writer([&](const std::stop_token& end) {
            while (!end.stop_requested()) NSFileManager::appendToFile(path, "later");
        });
        vantroZipArchive zip;
        zip.setPassword(password);
        ASSERT_TRUE(zip.CreateZipFile(file("log.zip")) && zip.addToZip(path) && zip.CloseZipFile());
        EXPECT_TRUE(unpack(file("log.zip"), file("out" + password), password));
    }
}

TEST_F(Archives, shareAFolderThatNoneOfThemHasFoundThere) {
    for (const std::string name : {"a", "b", "c"}) {
        for (int i = 0; i < 20; ++i) write(name + "/" + name + std::to_string(i) + "/x", name);
        vantroZipArchive zip;
        ASSERT_TRUE(zip.CreateZipFile(file(name + ".zip")) && zip.addToZip(file(name)) && zip.CloseZipFile());
    }
    for (int round = 0; round < 20; ++round) {
        const std::string out = file("out" + std::to_string(round));
        std::vector<std::future<bool>> all;
        for (const std::string name : {"a", "b", "c"})
            all.push_back(
                std::async(std::launch::async, [&, name] { return unpack(file(name + ".zip"), out); }));
        for (auto& each : all) EXPECT_TRUE(each.get());
        for (const std::string name : {"/a19/x", "/b0/x", "/c7/x"}) EXPECT_TRUE(exists(out + name)) << name;
    }
}

TEST_F(Archives, neverLeaveTheirFolder) {
    write("app/old.txt", "old");
    for (const char* name :
         {"../out.txt", "a/../../out.txt", "/../out.txt", "..\\out.txt", "C:\\out.txt", "/C:/out.txt", ""}) {
        EXPECT_FALSE(unpack(archiveOf({"good.txt", name}), file("app"))) << name;
        EXPECT_FALSE(exists(file("out.txt"))) << name;
        EXPECT_FALSE(exists(file("app/good.txt"))) << name;  // all or nothing
    }
    EXPECT_FALSE(unpack(archiveOf({"link"}, S_IFLNK | 0777), file("app")));
    // A link that lies in the folder already is replaced, not written through.
    write("outside/kept.txt", "kept");
    ASSERT_EQ(symlink(file("outside").c_str(), file("app/sub").c_str()), 0);
    ASSERT_TRUE(unpack(archiveOf({"sub/kept.txt"}), file("app")));
    EXPECT_EQ(read("outside/kept.txt"), "kept");
    EXPECT_EQ(read("app/sub/kept.txt"), "new");
    EXPECT_EQ(read("app/old.txt"), "old");
    // Nothing is left of the unpacking.
    EXPECT_EQ(NSFileManager::contentsOfFolder(root()),
              (std::vector<std::string>{"app", "data", "made.zip", "outside"}));
    EXPECT_EQ(NSFileManager::contentsOfFolder(file("data/tmp"))->size(), 0u);
}

TEST_F(Archives, giveBackNamesWithAColon) {
    write("in/1:1 talks.txt", "notes");
    vantroZipArchive zip;
    ASSERT_TRUE(zip.CreateZipFile(file("in.zip")) && zip.addToZip(file("in")) && zip.CloseZipFile());
    ASSERT_TRUE(unpack(file("in.zip"), file("out")));
    EXPECT_EQ(read("out/1:1 talks.txt"), "notes");
}

TEST_F(Archives, mayHoldNamesOfOlderSystems) {
    ASSERT_TRUE(unpack(archiveOf({"Caf\xE9.txt", "\xB9\xA4\xD7\xF7.txt"}), file("out")));
    EXPECT_EQ(read("out/Café.txt") + read("out/工作.txt"), "newnew");
    // Programs that pack with code of their own begin them with a slash.
    ASSERT_TRUE(unpack(archiveOf({"/", "/a.txt", "//a/b.txt", "\\c.txt"}), file("root")));
    EXPECT_EQ(read("root/a.txt") + read("root/a/b.txt") + read("root/c.txt"), "newnewnew");
    // One name tells how the others are meant that would pass for UTF-8, though not those that are it.
    ASSERT_TRUE(
        unpack(archiveOf({"\xCD\xBC\xC6\xAC/a.png", "\xB9\xA4\xD7\xF7.txt", "图片/b.png"}), file("out")));
    EXPECT_EQ(read("out/图片/a.png") + read("out/图片/b.png"), "newnew");
    // Nor does "图片" have such neighbours everywhere.
    DeviceRecord::current().languages = {"zh-Hans"};
    ASSERT_TRUE(unpack(archiveOf({"\xCD\xBC\xC6\xAC/b.png", "Müller.txt", "Phương.txt"}), file("short")));
    EXPECT_EQ(read("short/图片/b.png") + read("short/Müller.txt") + read("short/Phương.txt"), "newnewnew");
    DeviceRecord::current().languages.clear();
    ASSERT_TRUE(unpack(archiveOf({"Müller.txt", "工作.txt"}), file("mac")));
    EXPECT_EQ(read("mac/Müller.txt"), "new");
    ASSERT_TRUE(unpack(archiveOf({"Gr\x81n.png",
                                  "\x9A"
                                  "bersicht.xhtml",
                                  "Stra\xE1"
                                  "e/Caf\x82.txt"}),
                       file("west")));
    EXPECT_EQ(read("west/Grün.png") + read("west/Übersicht.xhtml") + read("west/Straße/Café.txt"),
              "newnewnew");
}

TEST_F(Archives, replaceFilesOnlyWhenAsked) {
    const std::string archive = archiveOf({"a/one", "a/two", "b\\three"});
    write("app/a/one", "old");
    ASSERT_TRUE(unpack(archive, file("app"), "", false));
    EXPECT_EQ(read("app/a/one") + read("app/a/two") + read("app/b/three"), "oldnewnew");
    ASSERT_TRUE(unpack(archive, file("app") + "/"));
    EXPECT_EQ(read("app/a/one"), "new");
}

TEST_F(Archives, answerOnTheMainThread) {
    write("in/a.txt", "first");
    write("no.zip", "no archive");
    std::string results;
    const auto note = [&](Utils::ZipResult result) { results += std::to_string(result); };
    const auto run = [] { RunLoop::main().settle(120); };
    Utils::doZipFile(file("in/a.txt"), file("one.zip"), "", note);
    run();
    Utils::doUnzipFile(file("one.zip"), file("one"), "", note);
    run();
    EXPECT_EQ(read("one/a.txt"), "first");
    Utils::doZipFile(file("missing"), file("empty.zip"), "", note);
    run();
    EXPECT_TRUE(exists(file("empty.zip")));
    Utils::doUnzipFile(file("no.zip"), file("two"), "", note);
    run();
    Utils::doZipFile(file("in"), file("no.zip/x.zip"), "", note);
    run();
    EXPECT_EQ(results, "00112");
}

TEST_F(Archives, ofOneNameAreThereForWhoHasAskedForThem) {
    for (const std::string name : {"a", "b", "c"}) {
        write("in/" + name + "/text", name);
        Utils::doZipFile(file("in/" + name), file("one.zip"), "", [this, name](Utils::ZipResult) {
            EXPECT_TRUE(unpack(file("one.zip"), file("out/" + name)));
        });
    }
    RunLoop::main().settle(120);
    EXPECT_EQ(read("out/a/text") + read("out/b/text") + read("out/c/text"), "abc");
}

TEST_F(Archives, thatWouldNotFitTheDiskAreRefusedUnread) {
    const std::string path = file("huge.zip");
    zipFile zip = zipOpen64(path.c_str(), APPEND_STATUS_CREATE);
    constexpr uLong Announced = 4'000'000'000;
    for (uintmax_t sum = 0; sum <= std::filesystem::space(root()).capacity; sum += Announced) {
        zipOpenNewFileInZip2(zip, "a", nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 1, /*raw=*/1);
        zipWriteInFileInZip(zip, "\x03\x00", 2);  // nothing, deflated
        zipCloseFileInZipRaw(zip, Announced, 0);
    }
    zipClose(zip, nullptr);
    EXPECT_FALSE(unpack(path, file("out")));
}

TEST_F(Archives, packedInAnotherWayReplaceNoGoodFile) {
    write("app/a", "old");
    archiveOf({"a"});
    std::string bytes = read("made.zip");
    for (const auto& [header, method] : {std::pair{"PK\3\4", 8}, {"PK\1\2", 10}})
        bytes.at(bytes.find(header) + method) = 12;
    write("other.zip", bytes);
    EXPECT_FALSE(unpack(file("other.zip"), file("app")));
    EXPECT_EQ(read("app/a"), "old");
}

TEST_F(Archives, ofTheWholeRootLeaveOutWhatThePagesMayNotRead) {
    write("a.txt", "a");
    write("sub/.private/own", "o");
    write(".private/requests/1/photo", "another app's");
    ASSERT_EQ(symlink(root().c_str(), (file("sub/up")).c_str()), 0);
    for (const std::string& folder : {root(), root() + "/", file("sub/up")}) {
        vantroZipArchive zip;
        ASSERT_TRUE(zip.CreateZipFile(file("../all.zip")) && zip.addToZip(folder) && zip.CloseZipFile());
        ASSERT_TRUE(unpack(file("../all.zip"), file("../out")));
        EXPECT_EQ(read("../out/a.txt") + read("../out/sub/.private/own"), "ao") << folder;
        EXPECT_FALSE(exists(file("../out/.private"))) << folder;
        NSFileManager::removeItem(file("../out"));
    }
}
