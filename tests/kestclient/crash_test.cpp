// A client that dies leaves a report that people can read, and ends as it would have without it.
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "kestclient/UncaughtkestExceptionHandler.h"
#include "os/json/JsonNode.h"
#include "os/utils/Encodings.h"
#include "platform/device/PropertyList.h"
#include "support/StorageRoot.h"

namespace {

/// The signal that ended a process that did this.
template <class Deed>
int signalOf(Deed deed) {
    const pid_t child = fork();
    if (child == 0) {
        UncaughtkestExceptionHandler::registerHandler();
        deed();
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WIFSIGNALED(status) ? WTERMSIG(status) : 0;
}

void throwTorn() {
    throw std::runtime_error("torn");
}

}  // namespace

TEST_F(StorageRoot, aCrashLeavesAReport) {
    PropertyList settings;
    settings.set("home", "notes@acme");
    settings.set("VPN password", "swordfish");
    NSFileManager::createFolder(file("data/sys"));
    settings.write(file("data/sys/kestsetting.plist"));

    EXPECT_EQ(signalOf([] { raise(SIGSEGV); }), SIGSEGV);
    const std::string first = read("sys_crash_log.txt");
    const auto log = JsonNode::parse(first);
    ASSERT_TRUE(log) << first;
    const JsonNode* report = log->find("apperrorlog");
    ASSERT_TRUE(report && report->find("errorlog"));
    const std::string text =
        Utils::base64Decode(newString(unescapeJson(report->find("errorlog")->text)))->str();
    for (const char* part : {"==========  crash log  start =============\r\n", "osVersion: 6.1\r\n",
                             "CRASH: SIGSEGV", "Stack Trace: ", "notes@acme"})
        EXPECT_NE(text.find(part), std::string::npos) << part << " in " << text;
    EXPECT_EQ(text.find("swordfish"), std::string::npos);

    EXPECT_EQ(signalOf([]() noexcept { throwTorn(); }), SIGABRT);
    EXPECT_GT(read("sys_crash_log.txt").size(), first.size());
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file("sys_crash_facts.txt")));

    // A peer that hangs up is no crash.
    for (const int harmless : {SIGPIPE, SIGXFSZ})
        EXPECT_EQ(signalOf([harmless] { raise(harmless); }), 0) << harmless;
}
