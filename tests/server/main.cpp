// Starts the stand-in server until it is told to end. See README.md for what it answers.
#include <signal.h>

#include <cstdio>
#include <cstring>
#include <exception>
#include <memory>

#include "StandInServer.h"

int main(int argc, char** argv) {
    int port = 8001;
    std::string root = ".", log, memory;
    for (int i = 1; i < argc; ++i) {
        const bool hasValue = i + 1 < argc;
        if (hasValue && !strcmp(argv[i], "--port")) {
            port = atoi(argv[++i]);
        } else if (hasValue && !strcmp(argv[i], "--root")) {
            root = argv[++i];
        } else if (hasValue && !strcmp(argv[i], "--log")) {
            log = argv[++i];
        } else if (hasValue && !strcmp(argv[i], "--memory")) {
            memory = argv[++i];
        } else {
            fprintf(stderr, "usage: %s [--port NUMBER] [--root FOLDER] [--log FILE] [--memory FILE]\n",
                    argv[0]);
            return 2;
        }
    }

    sigset_t ending;
    sigemptyset(&ending);
    sigaddset(&ending, SIGINT);
    sigaddset(&ending, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ending, nullptr);
    try {
        standin::StandInServer server(root, port);
        server.setLog(log);
        server.platform().push().offer();
        server.platform().takeStatistics();
        if (!memory.empty()) server.platform().rememberIn(memory);
        printf("serving %s at %s\n", root.c_str(), server.address().c_str());
        fflush(stdout);
        int signal;
        sigwait(&ending, &signal);
    } catch (const std::exception& failure) {
        fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
    return 0;
}
