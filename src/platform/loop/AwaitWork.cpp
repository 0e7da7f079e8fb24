#include "platform/loop/AwaitWork.h"

#include <chrono>
#include <future>
#include <memory>

#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

using namespace std::chrono_literals;

bool awaitWork(std::function<bool()> work) {
    constexpr auto Moment = 250ms;
    constexpr NSTimeInterval Forever = 1e7;
    const auto task = std::make_shared<std::packaged_task<bool()>>(std::move(work));
    std::future<bool> answer = task->get_future();
    NSThread::detachNewThread([task] {
        (*task)();
        RunLoop::main().post([] {});  // wakes the loop
    });
    if (answer.wait_for(Moment) != std::future_status::ready)
        RunLoop::main().runWhile([&answer] { return answer.wait_for(0s) != std::future_status::ready; },
                                 Forever);
    return answer.get();
}
