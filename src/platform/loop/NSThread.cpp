#include "platform/loop/NSThread.h"

#include <thread>

#include "platform/loop/RunLoop.h"

void NSThread::detachNewThread(std::function<void()> work) {
    std::thread([work = std::move(work), underWay = RunLoop::main().beginWork()]() mutable {
        work();
        work = nullptr;  // what it holds goes before the work counts as done
        underWay.reset();
    }).detach();
}

bool NSThread::isMainThread() {
    return RunLoop::isMainThread();
}
