#include "platform/loop/NSThread.h"

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <system_error>
#include <thread>

#include "platform/loop/RunLoop.h"

/// The system may have no room for one more thread at the moment.
static void start(const std::shared_ptr<std::function<void()>>& work, const RunLoop::UnderWay& underWay) {
    constexpr NSTimeInterval UntilNextTry = 0.1;
    try {
        std::thread([work, underWay] {
            (*work)();
            *work = nullptr;  // what it holds goes before the work counts as done
        }).detach();
    } catch (const std::system_error&) {
        RunLoop::main().callAfter(UntilNextTry, [work, underWay] { start(work, underWay); });
    }
}

void NSThread::detachNewThread(std::function<void()> work) {
    start(std::make_shared<std::function<void()>>(std::move(work)), RunLoop::main().beginWork());
}

void NSThread::endProcess(int status) {
    std::fflush(stdout);
    std::_Exit(status);
}
