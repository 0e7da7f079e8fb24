// Packs, unpacks and encrypts a folder of 200 MB (or as many as the argument says), and runs the machine's
// own zip and unzip on the same files.
//   zip_ratio, unzip_ratio   our time by theirs
//   longest_turn_ms          the longest that the main thread waited for its next turn during our jobs
//   memory_growth_mb         how far the client's memory has grown through all of it
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <random>
#include <string>

#include "MemoryGrowth.h"
#include "os/crypto/Aes.h"
#include "os/utils/Archives.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr size_t Megabyte = 1 << 20;
bool allWentWell = true;
double longestTurn = 0;  // seconds

double millisecondsOf(const std::function<void()>& work) {
    const double start = RunLoop::machineTime();
    work();
    return (RunLoop::machineTime() - start) * 1000;
}

/// Half of it in one file, the rest in small ones; text that packs well and noise take turns.
void fill(const std::string& folder, int megabytes) {
    NSFileManager::createFolder(folder);
    std::mt19937 random;
    for (int i = 0; i < megabytes; ++i) {
        std::string bytes;
        while (bytes.size() < Megabyte) {
            if (i % 4 < 2)
                bytes += "row " + std::to_string(random() % 5000) + " of the table\n";
            else
                bytes += static_cast<char>(random());
        }
        NSFileManager::appendToFile(folder + (i % 2 ? "/large" : "/small" + std::to_string(i)), bytes);
    }
}

double timeOfJob(decltype(Utils::doZipFile) start, const std::string& from, const std::string& to) {
    return millisecondsOf([&] {
        bool isRunning = true;
        double lastTurn = RunLoop::machineTime();
        start(from, to, "", [&](Utils::ZipResult result) {
            allWentWell &= result == Utils::ZipDone;
            isRunning = false;
        });
        // Something is always about to be due, as in a window that is being scrolled.
        RunLoop::CallId next = 0;
        const std::function<void()> turn = [&] {
            longestTurn = std::max(longestTurn, RunLoop::machineTime() - lastTurn);
            lastTurn = RunLoop::machineTime();
            next = RunLoop::main().callAfter(0.005, turn);
        };
        turn();
        RunLoop::main().runWhile([&] { return isRunning; }, 600);
        RunLoop::main().cancel(next);
    });
}

double timeOfTool(const std::string& command) {
    return millisecondsOf(
        [&] { allWentWell &= std::system(("cd " + Utils::rootPath() + " && " + command).c_str()) == 0; });
}

}  // namespace

int main(int count, char** arguments) {
    const int megabytes = count > 1 ? std::max(2, std::atoi(arguments[1])) : 200;
    std::string documents = NSFileManager::temporaryFolder() + "/kest-bench-XXXXXX";
    if (!mkdtemp(documents.data())) return 1;
    NSFileManager::setDocumentsFolder(documents);
    const std::string root = Utils::rootPath();
    fill(root + "/in", megabytes);

    const MemoryGrowth memoryGrowth;
    const double zip = timeOfJob(Utils::doZipFile, root + "/in", root + "/own.zip");
    const double unzip = timeOfJob(Utils::doUnzipFile, root + "/own.zip", root + "/own");
    const double encrypt = millisecondsOf([&] {
        const AesMode mode{.chained = true, .padded = true, .vector = std::string(AesBlock, '\0')};
        allWentWell &= aesEncryptFile(root + "/in/large", root + "/cipher", "0123456789abcdef", mode);
    });
    const double growth = memoryGrowth.megabytes();
    const double toolZip = timeOfTool("zip -qr tool.zip in");
    const double toolUnzip = timeOfTool("unzip -q tool.zip -d tool");
    timeOfTool("diff -r in own");
    NSFileManager::removeItem(documents);

    std::printf(
        "{\"megabytes\":%d,\"zip_ms\":%.0f,\"zip_ratio\":%.2f,\"unzip_ms\":%.0f,\"unzip_ratio\":%.2f,"
        "\"encrypt_half_ms\":%.0f,\"longest_turn_ms\":%.1f,\"memory_growth_mb\":%.1f}\n",
        megabytes, zip, zip / toolZip, unzip, unzip / toolUnzip, encrypt, longestTurn * 1000, growth);
    return allWentWell ? 0 : 1;
}
