#include "platform/loop/NSThread.h"

#include <cstdio>
#include <cstdlib>
#include <thread>

#include "platform/loop/RunLoop.h"

void NSThread::detachNewThread(std::function<void()> work) {
    std::thread([work = std::move(work), underWay = RunLoop::main().beginWork()]() mutable {
        work();
        work = nullptr;  // what it holds goes before the work counts as done
        underWay.reset();
    }).detach();
}

void NSThread::endProcess(int status) {
    std::fflush(stdout);
    std::_Exit(status);
}

bool NSThread::isMainThread() {
    return RunLoop::isMainThread();
}
