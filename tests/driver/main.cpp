// Reads one command a line and answers each with one line. See tests/drive.
#include <cstdio>
#include <cstdlib>
#include <iostream>

#include "driver/ClientDriver.h"

int main(int argc, char** argv) {
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    std::string error;
    const auto arguments = LaunchArguments::parse(argc, argv, error);
    if (!arguments) {
        std::fprintf(stderr, "%s\n%s", error.c_str(), LaunchArguments::help());
        return error.empty() ? 0 : 2;
    }
    ClientDriver driver(*arguments);
    for (std::string line; !driver.hasQuit() && std::getline(std::cin, line);) {
        if (!line.empty()) std::cout << driver.run(line) << std::endl;
    }
    return 0;
}
