// Reads one command a line and answers each with one line. See tests/drive.
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <utility>

#include "driver/ClientDriver.h"
#include "platform/dialogs/UIAlertView.h"

namespace {

bool isAnswered = true;  // the last command

/// Carries out the next command; false after the last one.
bool carryOutNext(ClientDriver& driver) {
    std::string line;
    if (driver.hasQuit() || !std::getline(std::cin, line)) return false;
    if (line.empty()) return true;
    isAnswered = false;
    const std::string answer = driver.run(line);
    if (!std::exchange(isAnswered, true)) std::cout << answer << std::endl;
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
    ClientDriver driver(*arguments);
    // A question for access holds its command up until a later one has answered it.
    UIAlertView::whileAsking = [&driver] {
        if (!std::exchange(isAnswered, true)) std::cout << R"({"ok":true,"asks":true})" << std::endl;
        if (!carryOutNext(driver)) std::_Exit(0);
    };
    while (carryOutNext(driver)) {
    }
    return 0;
}
