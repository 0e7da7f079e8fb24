// transfer [MIB]: a large download and a large background upload on the loopback, beside curl doing the same,
// with the memory that they take and the longest time that pages had to wait. Then 10,000 push messages.
#include <arpa/inet.h>
#include <unistd.h>

#include <cstdio>
#include <thread>

#include "MemoryGrowth.h"
#include "conn/background/BackgroundTask.h"
#include "conn/events/DownloadEvent.h"
#include "conn/events/HttpRspEvent.h"
#include "driver/ClientDriver.h"
#include "event/EventManager.h"
#include "os/db/PushMessages.h"
#include "os/utils/Paths.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSFileManager.h"
#include "view/push/PushManagerModule.h"

namespace {

constexpr size_t Mebibyte = 1 << 20;
constexpr int Messages = 10000;

/// The stand-in server holds bodies in memory. This one drops what it gets, and sends zeros for a download.
void serve(int connection, size_t downloadSize) {
    std::string bytes(Mebibyte, '\0'), head;
    for (char byte; !head.ends_with("\r\n\r\n") && recv(connection, &byte, 1, 0) == 1;) head += byte;
    const size_t field = head.find("Content-Length: ");
    long missing = field == std::string::npos ? 0 : atol(head.c_str() + field + 16);
    for (long count; missing > 0 && (count = recv(connection, bytes.data(), bytes.size(), 0)) > 0;)
        missing -= count;

    const size_t size = head.find("cmd: DOWNLOAD") != std::string::npos ? downloadSize : 0;
    const std::string answer =
        "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(size) +
        (size ? "\r\nContent-Type: application/zip\r\n\r\n" : "\r\n\r\n");
    send(connection, answer.data(), answer.size(), MSG_NOSIGNAL);
    for (size_t sent = 0; sent < size; sent += Mebibyte)
        send(connection, bytes.data(), Mebibyte, MSG_NOSIGNAL);
    close(connection);
}

std::string startServer(size_t downloadSize) {
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    if (bind(listener, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(listener, 8) != 0)
        return {};
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
    std::thread([=] {
        for (int connection; (connection = accept(listener, nullptr, nullptr)) >= 0;)
            serve(connection, downloadSize);
    }).detach();
    return "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
}

template <class Work>
double secondsOf(Work work) {
    const double start = RunLoop::machineTime();
    work();
    return RunLoop::machineTime() - start;
}

double curlSeconds(const std::string& arguments) {
    return secondsOf([&] {
        if (system(("curl --silent --noproxy '*' " + arguments).c_str()) != 0) exit(1);
    });
}

/// Runs the client until nothing is under way. Another thread stands for the user: the longest that one of
/// its calls has waited is noted.
double clientSeconds(double& longestWait) {
    std::jthread user([&](std::stop_token stop) {
        while (!stop.stop_requested()) {
            RunLoop::main().post([&longestWait, asked = RunLoop::machineTime()] {
                longestWait = std::max(longestWait, RunLoop::machineTime() - asked);
            });
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    });
    const double seconds = secondsOf([] { RunLoop::main().settle(300); });
    user.request_stop();
    user.join();
    RunLoop::main().runUntilIdle();
    return seconds;
}

double storingSeconds() {
    HttpRspEvent answer;
    answer.responseEventType = PushReplyList;
    answer.body->append("<pushlist>");
    for (int id = 1; id <= Messages; ++id)
        answer.body->append(
            ("<push><pushid>" + std::to_string(id) +
             "</pushid><hasattach>false</hasattach><msgcontent>&lt;msg&gt;&lt;title&gt;The autumn "
             "teas are in&lt;/title&gt;&lt;appid&gt;a@b&lt;/appid&gt;&lt;/msg&gt;</msgcontent></push>")
                .c_str());
    answer.body->append("</pushlist>");
    return secondsOf([&] { PushManagerModule::instance()->handleEvent(answer); });
}

bool measure(const std::string& folder, size_t size) {
    LaunchArguments options;
    options.documents = folder;
    options.server = startServer(size);
    const ClientDriver driver(options);
    DeviceRecord::current().network = DeviceNetwork::WiFi;
    RunLoop::main().settle(10);
    const MemoryGrowth memoryGrowth;
    double longestWait = 0;

    const double curlDown = curlSeconds("-H 'cmd: DOWNLOAD' -o " + folder + "/curl.zip " + options.server);
    NSFileManager::removeItem(folder + "/curl.zip");
    auto* download =
        new DownloadEvent(DownloadEvent::Purpose::Keep, newString(HomeAppId), newString("http://h/big.zip"));
    EventManager::getInstance()->postEvent(ModuleLogic, download);
    const double down = clientSeconds(longestWait);
    const std::string file = Utils::rootPath() + "/data/download/big.zip";
    if (NSFileManager::fileSize(file) != size) return false;

    const double curlUp = curlSeconds("-H Expect: -T " + file + " " + options.server);
    BackgroundTask::backgroundTaskInstance()->processBackgroundTaskHTTPRequestInfo(
        BackgroundTaskItem::initWithHttpParameterJson(
            newString(R"({"url":")" + options.server + R"(","data":[{"type":"1","name":"f","value":")" +
                      file + "\"}]}")));
    const double up = clientSeconds(longestWait);
    const double memory = memoryGrowth.megabytes();

    const double storing = storingSeconds();
    std::printf(
        "{\"download_s\":%.2f,\"download_percent_of_curl\":%.0f,\"upload_s\":%.2f,\"upload_percent_of_curl\":"
        "%.0f,"
        "\"extra_memory_mb\":%.0f,\"longest_wait_ms\":%.0f,\"store_10000_messages_s\":%.2f}\n",
        down, 100 * curlDown / down, up, 100 * curlUp / up, memory, 1000 * longestWait, storing);
    return Utils::getPushMsgCount() == Messages;
}

}  // namespace

int main(int argc, char** argv) {
    const std::string folder =
        NSFileManager::temporaryFolder() + "/bench-transfer-" + std::to_string(getpid());
    NSFileManager::createFolder(folder);
    const bool isMeasured = measure(folder, (argc > 1 ? strtoul(argv[1], nullptr, 10) : 1024) * Mebibyte);
    NSFileManager::removeItem(folder);
    if (!isMeasured) std::fprintf(stderr, "The download or the messages did not arrive.\n");
    return isMeasured ? 0 : 1;
}
