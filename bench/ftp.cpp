// Fetches and stores a file of 2 GiB (or as many megabytes as the argument says) by FTP on the loopback, and
// copies the same file through a plain socket.
//   get_share, put_share   our speed by that of the plain copy (which waits for the disk too, where we do)
//   list_ms                for a folder of 10,000 files
//   memory_growth_mb       through all of it
#include <fcntl.h>
#include <sys/resource.h>
#include <unistd.h>

#include <cstdio>
#include <vector>

#include "Classes/wifiFtp/server/FtpServer.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr double Patience = 120;
const StopSignal never;
bool allWentWell = true;

void sendFile(TcpSocket socket, const std::string& path) {
    std::vector<char> block(256 << 10);
    const int file = open(path.c_str(), O_RDONLY);
    for (long count; (count = read(file, block.data(), block.size())) > 0;)
        allWentWell &= socket.write({block.data(), size_t(count)}, Patience);
    close(file);
}

void receiveFile(TcpSocket socket, const std::string& path) {
    std::vector<char> block(256 << 10);
    const int file = open(path.c_str(), O_WRONLY | O_CREAT, 0600);
    for (long count; (count = socket.read(block.data(), block.size(), Patience)) > 0;)
        allWentWell &= write(file, block.data(), size_t(count)) == count;
    close(file);
}

TcpSocket call(int port) {
    return TcpSocket::connect("127.0.0.1", port, never, Patience);
}

std::string ask(TcpSocket& control, const std::string& line) {
    if (!line.empty()) control.write(line + "\r\n", Patience);
    std::string reply;
    for (char c; control.read(&c, 1, Patience) == 1 && c != '\n';) reply += c;
    return reply;
}

/// Seconds from the command to its last reply.
double transfer(TcpSocket& control, const std::string& line, decltype(sendFile) carry,
                const std::string& path) {
    const std::string offer = ask(control, "EPSV");
    TcpSocket data = call(std::atoi(offer.c_str() + offer.find("|||") + 3));
    const double start = RunLoop::machineTime();
    ask(control, line);
    carry(std::move(data), path);
    allWentWell &= ask(control, "").starts_with("226");
    return RunLoop::machineTime() - start;
}

/// What arrives by FTP outlives a power cut; "lasts" has the plain copy wait for the disk too.
double plainCopy(const std::string& from, const std::string& to, bool lasts) {
    TcpSocket listener = TcpSocket::listen("127.0.0.1", 0, never);
    const double start = RunLoop::machineTime();
    std::thread sender([&] { sendFile(call(listener.localPort()), from); });
    receiveFile(listener.accept(Patience), to);
    sender.join();
    if (lasts) NSFileManager::waitForDisk(to);
    return RunLoop::machineTime() - start;
}

long peakKilobytes() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss;
}

}  // namespace

int main(int count, char** arguments) {
    const int megabytes = count > 1 ? std::max(1, std::atoi(arguments[1])) : 2048;
    std::string root = NSFileManager::temporaryFolder() + "/kest-bench-XXXXXX";
    if (!mkdtemp(root.data())) return 1;
    const std::string large = root + "/large", copy = root + "/copy";
    for (int i = 0; i < megabytes; ++i) NSFileManager::appendToFile(large, std::string(1 << 20, char(i)));
    NSFileManager::createFolder(root + "/many");
    for (int i = 0; i < 10000; ++i) NSFileManager::appendToFile(root + "/many/" + std::to_string(i), "x");

    FtpServer server(0, root);
    TcpSocket control = call(server.portNumber());
    ask(control, "");
    const long memoryBefore = peakKilobytes();
    // The best of three each, as the disk is still busy with what came before.
    double plain = 1e9, lasting = 1e9, get = 1e9, put = 1e9, list = 1e9;
    const auto note = [&](double& best, double seconds) {
        best = std::min(best, seconds);
        allWentWell &= NSFileManager::fileSize(copy) == NSFileManager::fileSize(large);
        NSFileManager::removeItem(copy);
    };
    for (int round = 0; round < 3; ++round) {
        note(plain, plainCopy(large, copy, false));
        note(lasting, plainCopy(large, copy, true));
        note(get, transfer(control, "RETR large", receiveFile, copy));
        note(put, transfer(control, "STOR copy", sendFile, large));
        list = std::min(list, transfer(control, "LIST many", receiveFile, "/dev/null"));
    }
    NSFileManager::removeItem(root);

    std::printf(
        "{\"megabytes\":%d,\"plain_mb_s\":%.0f,\"get_share\":%.2f,\"put_share\":%.2f,\"list_ms\":%.0f,"
        "\"memory_growth_mb\":%.1f}\n",
        megabytes, megabytes / plain, plain / get, lasting / put, list * 1000,
        double(peakKilobytes() - memoryBefore) / 1024);
    return allWentWell ? 0 : 1;
}
