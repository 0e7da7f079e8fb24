// Reads one command a line and answers each with one line. See tests/drive.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <utility>

#include "driver/ClientDriver.h"
#include "platform/dialogs/UIAlertView.h"

namespace {

// Answers alone go to standard output: what scripts print there joins the log.
std::FILE* const answers = fdopen(dup(STDOUT_FILENO), "w");
bool isAnswered = true;  // the last command

void answerWith(const std::string& answer) {
    if (std::exchange(isAnswered, true)) return;
    std::fprintf(answers, "%s\n", answer.c_str());
    std::fflush(answers);
}

/// Carries out the next command; false after the last one.
bool carryOutNext(ClientDriver& driver) {
    std::string line;
    if (driver.hasQuit() || !std::getline(std::cin, line)) return false;
    if (line.empty()) return true;
    isAnswered = false;
    answerWith(driver.run(line));
    return true;
}

}  // namespace

int main(int argc, char** argv) {
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    std::string error;
    const auto arguments = LaunchArguments::parse(argc, argv, error);
    if (!arguments) {
        std::fprintf(stderr, "%s\n%s", error.c_str(), LaunchArguments::help());
        return error.empty() ? 0 : 2;
    }
    dup2(STDERR_FILENO, STDOUT_FILENO);
    ClientDriver driver(*arguments);
    // A question for access holds its command up until a later one has answered it.
    UIAlertView::whileAsking = [&driver] {
        answerWith(R"({"ok":true,"asks":true})");
        if (!carryOutNext(driver)) std::_Exit(0);
    };
    while (carryOutNext(driver)) {
    }
    return 0;
}
