#include "platform/device/FaultHooks.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <thread>

namespace {

/// Runs the fault in a process of its own and answers how that ended and what its handler wrote.
std::pair<int, std::string> die(const std::function<void()>& fault) {
    int ends[2];
    if (pipe(ends) != 0) return {};
    const pid_t child = fork();
    if (child == 0) {
        const int out = ends[1];
        InstallkestUncaughtkestExceptionHandler(
            {SIGABRT, SIGSEGV, SIGPIPE}, [out](const FaultReport& report) {
                const std::string text =
                    report.name + ":" + report.reason + (report.callStack.empty() ? "" : ":stack");
                if (write(out, text.data(), text.size()) < 0) _exit(9);
            });
        fault();
        _exit(0);
    }
    close(ends[1]);
    std::string text;
    char piece[512];
    for (ssize_t got; (got = read(ends[0], piece, sizeof piece)) > 0;) text.append(piece, got);
    close(ends[0]);
    int status = 0;
    waitpid(child, &status, 0);
    return {WIFSIGNALED(status) ? WTERMSIG(status) : 0, text};
}

TEST(FaultHooks, ReportAndThenLetTheProcessDieOfItsFault) {
    const auto [segmentation, report] = die([] { raise(SIGSEGV); });
    EXPECT_EQ(segmentation, SIGSEGV);
    EXPECT_EQ(report, "SIGSEGV:Signal 11 was raised.:stack");

    const auto [thrown, reason] =
        die([] { std::thread([] { throw std::runtime_error("no page"); }).join(); });
    EXPECT_EQ(thrown, SIGABRT);
    EXPECT_EQ(reason, "std::runtime_error:no page:stack");
}

TEST(FaultHooks, TheFactsOfASignalAreWrittenEvenWhenTheReportFails) {
    const std::string path = testing::TempDir() + "facts-" + std::to_string(getpid());
    die([&] {
        InstallkestUncaughtkestExceptionHandler(
            {SIGSEGV}, [](const FaultReport&) { raise(SIGKILL); }, path);
        raise(SIGSEGV);
    });
    std::stringstream facts;
    facts << std::ifstream(path).rdbuf();
    std::remove(path.c_str());
    EXPECT_TRUE(facts.str().starts_with("SIGSEGV\nSignal 11 was raised.\n")) << facts.str();
    EXPECT_NE(facts.str().find("0x"), std::string::npos);
}

}  // namespace
