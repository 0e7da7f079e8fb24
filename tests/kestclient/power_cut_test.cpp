// Nothing that the client calls finished may be empty or gone after a power cut. The files lie on a disk of
// their own, which loses at the cut all that has not reached it by then.
#include <dlfcn.h>
#include <sched.h>
#include <sys/stat.h>

#include <filesystem>
#include <fstream>

#include "conn/AppPackage.h"
#include "kestclient/KestClientMain.h"
#include "os/crypto/Aes.h"
#include "os/global/Global.h"
#include "os/utils/Files.h"
#include "platform/loop/RunLoop.h"
#include "server/Packages.h"
#include "support/StorageRoot.h"

namespace {

/// All that has to be there for good once it has returned.
struct Work {
    const char* what;
    std::function<bool()> make;
};
class LastingFiles : public StorageRoot {
  public:
    static std::vector<Work> lastingWork() {
        return {
            {"settings", [] { return Global::getGlobal()->saveSetting(); }},
            {"a page's file",
             [] { return Utils::writeTxtFile(newString(file("data/mine.txt")), newString("mine")); }},
            {"a download",
             [] {
                 NSFileManager::appendToFile(file("data/tmp/part"), std::string(1 << 20, 'd'));
                 return NSFileManager::putInPlace(file("data/tmp/part"), file("data/download/big.bin"));
             }},
            {"a copy", [] { return NSFileManager::copyItem(file("apps/notes@acme"), file("apps/copy")); }},
            {"an enciphered file",
             [] {
                 return aesEncryptFile(file("data/download/big.bin"), file("data/locked"),
                                       std::string(32, 'k'),
                                       {.chained = true, .padded = true, .vector = std::string(16, 'v')});
             }},
        };
    }
};

class PowerCut : public LastingFiles {
  public:
    void SetUp() override {
        RunLoop::main().useManualClock();
        std::filesystem::create_directories(disk);
        // Seen by this process alone, so that the disk goes with it.
        const bool isMounted = unshare(CLONE_NEWNS) == 0 && run("mount --make-rprivate /") &&
                               run("truncate -s 96M " + image) && run("mkfs.ext4 -qF " + image) && mount();
        if (!isMounted) GTEST_SKIP() << "this machine allows no disk for a test";
        NSFileManager::setDocumentsFolder(disk);
    }
    ~PowerCut() override {
        KestClientMain::release();
        run("umount -l " + disk);
        std::filesystem::remove_all(base);
    }

    /// The files that a power cut at this moment changes, with their sizes.
    std::string lostByCut() {
        const std::map<std::string, std::string> before = files();
        // The image has what the disk was given so far. The next life begins with that.
        EXPECT_TRUE(run("cp --sparse=always " + image + " " + image + "-"));
        KestClientMain::release();
        image += "-";
        EXPECT_TRUE(run("umount -l " + disk) && mount());
        std::string lost;
        for (const auto& [name, content] : before) {
            std::ifstream file(disk + "/" + name, std::ios::binary);
            const std::string now{std::istreambuf_iterator<char>(file), {}};
            if (!file.is_open() || now != content) lost += name + ":" + std::to_string(now.size()) + " ";
        }
        return lost.substr(0, 500);
    }

  private:
    static bool run(const std::string& command) {
        return std::system((command + " 2>/dev/null").c_str()) == 0;
    }
    /// It writes nothing by itself while the test runs.
    bool mount() const { return run("mount -o loop,commit=900 " + image + " " + disk); }
    /// Without what the client can spare: temporary files, and logs that are written all the time.
    std::map<std::string, std::string> files() const {
        std::map<std::string, std::string> all;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(disk)) {
            const std::string name = std::filesystem::relative(entry.path(), disk);
            if (!entry.is_regular_file() || name.find("/data/tmp/") != name.npos ||
                name.find("og.txt") != name.npos || name.ends_with(".log") || name.ends_with("-wal") ||
                name.ends_with("-shm"))
                continue;
            std::ifstream file(entry.path(), std::ios::binary);
            all[name] = {std::istreambuf_iterator<char>(file), {}};
        }
        return all;
    }

    const std::string base = NSFileManager::documentsFolder() + "-power";
    const std::string disk = base + "/disk";
    std::string image = base + "/image";
};

std::string package(int version) {
    standin::Files files{{"config.xml", "<config><appid>notes@acme</appid></config>"}};
    for (int i = 0; i < 300; ++i)
        files["page/" + std::to_string(i) + ".txt"] = std::string(3000, char('a' + version));
    return standin::zip(files);
}

// ---- What takes its name before it is on the disk, for machines that allow no disk for a test

struct Order {
    bool isKept = false;
    timespec allSynced{};
    std::map<ino_t, timespec> synced;
    std::string tooEarly;
    std::set<std::string> folders;  // with names that aren't on the disk yet
} order;

bool isLater(const timespec& one, const timespec& other) {
    return std::pair(one.tv_sec, one.tv_nsec) > std::pair(other.tv_sec, other.tv_nsec);
}

void hearSync(int file, bool ofAll) {
    if (!order.isKept) return;
    struct stat info;
    timespec now;
    fstat(file, &info);
    clock_gettime(CLOCK_REALTIME, &now);
    order.synced[info.st_ino] = now;
    if (ofAll) order.allSynced = now, order.folders.clear();
    if (S_ISDIR(info.st_mode))
        order.folders.erase(std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file)));
}

void hearName(const std::string& from, const std::string& to) {
    if (!order.isKept || to.find("/data/tmp/") != to.npos) return;
    const auto check = [](const std::string& path) {
        struct stat info;
        if (stat(path.c_str(), &info) != 0 || !S_ISREG(info.st_mode)) return;
        if (isLater(info.st_mtim, order.allSynced) && isLater(info.st_mtim, order.synced[info.st_ino]))
            order.tooEarly += path + " ";
    };
    check(from);
    std::error_code error;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(from, error)) check(entry.path());
    order.folders.insert(std::filesystem::canonical(std::filesystem::path(to).parent_path()));
}

template <class Call>
Call* real(const char* name) {
    return reinterpret_cast<Call*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

extern "C" {
int fsync(int file) {
    hearSync(file, false);
    return real<int(int)>("fsync")(file);
}
int syncfs(int file) noexcept {
    hearSync(file, true);
    return real<int(int)>("syncfs")(file);
}
int rename(const char* from, const char* to) noexcept {
    hearName(from, to);
    return real<int(const char*, const char*)>("rename")(from, to);
}
}

TEST_F(LastingFiles, takeTheirNamesOnceTheyAreOnTheDisk) {
    RunLoop::main().useManualClock();
    KestClientMain::getInstance();
    AppPackage app{.file = write("data/tmp/a.zip", package(0)),
                   .appId = "notes@acme",
                   .appFolder = file("apps/notes@acme"),
                   .workFolder = file("data/tmp/install")};
    std::vector<Work> all = lastingWork();
    all.insert(all.begin(), {"an app", [&app] { return app.install(); }});
    for (const Work& row : all) {
        order = {};
        order.isKept = true;
        EXPECT_TRUE(row.make()) << row.what;
        order.isKept = false;
        EXPECT_EQ(order.tooEarly.substr(0, 300), "") << row.what;
        EXPECT_EQ(order.folders, std::set<std::string>()) << row.what;
    }
    KestClientMain::release();
}

TEST_F(PowerCut, leavesWhatWasFinishedWhole) {
    KestClientMain::getInstance();
    RunLoop::main().runUntilIdle();
    EXPECT_EQ(lostByCut(), "") << "after the first start";

    KestClientMain::getInstance();
    AppPackage app{.file = file("data/tmp/a.zip"),
                   .appId = "notes@acme",
                   .appFolder = file("apps/notes@acme"),
                   .workFolder = file("data/tmp/install")};
    for (int version = 0; version < 2; ++version) {
        write("data/tmp/a.zip", package(version));
        EXPECT_TRUE(app.install());
        EXPECT_EQ(lostByCut(), "") << "after installing version " << version;
        EXPECT_EQ(read("apps/notes@acme/page/7.txt").substr(0, 1), std::string(1, char('a' + version)));
    }

    for (const Work& row : lastingWork()) {
        KestClientMain::getInstance();
        EXPECT_TRUE(row.make()) << row.what;
        EXPECT_EQ(lostByCut(), "") << row.what;
    }
}
