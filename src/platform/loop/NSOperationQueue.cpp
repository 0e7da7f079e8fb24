#include "platform/loop/NSOperationQueue.h"

#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

void NSOperation::run() {
    state_ = Executing;
    start();
}

void NSOperation::cancel() {
    cancelled_ = true;
    if (state_ == Waiting && lookAgain_) lookAgain_();
}

void NSOperation::finish() {
    const auto self = shared_from_this();
    state_ = Finished;
    if (lookAgain_) lookAgain_();
}

void NSBlockOperation::start() {
    NSThread::detachNewThread([self = shared_from_this(), this]() mutable {
        work_();
        work_ = nullptr;
        RunLoop::main().post([self = std::move(self), this] { finish(); });
    });
}

NSOperationQueue::NSOperationQueue() : state_(std::make_shared<State>()) {
    state_->queue = this;
}

NSOperationQueue::~NSOperationQueue() {
    cancelAllOperations();
    state_->queue = nullptr;
}

void NSOperationQueue::addOperation(const std::shared_ptr<NSOperation>& operation) {
    operation->lookAgain_ = [state = std::weak_ptr(state_)] {
        if (const auto alive = state.lock()) RunLoop::main().post([alive] { advance(alive); });
    };
    {
        std::lock_guard lock(state_->mutex);
        state_->operations.push_back(operation);
    }
    RunLoop::main().post([state = state_] { advance(state); });
}

void NSOperationQueue::addOperationWithBlock(std::function<void()> work) {
    addOperation(std::make_shared<NSBlockOperation>(std::move(work)));
}

void NSOperationQueue::letGo(const NSOperation& operation) {
    {
        std::lock_guard lock(state_->mutex);
        std::erase_if(state_->operations, [&](const auto& one) { return one.get() == &operation; });
    }
    RunLoop::main().post([state = state_] { advance(state); });
}

std::vector<std::shared_ptr<NSOperation>> NSOperationQueue::operations() const {
    std::lock_guard lock(state_->mutex);
    return state_->operations;
}

void NSOperationQueue::cancelAllOperations() {
    for (const auto& operation : operations()) operation->cancel();
}

int NSOperationQueue::maxConcurrentOperationCount() const {
    std::lock_guard lock(state_->mutex);
    return state_->width;
}

void NSOperationQueue::setMaxConcurrentOperationCount(int count) {
    {
        std::lock_guard lock(state_->mutex);
        state_->width = count;
    }
    RunLoop::main().post([state = state_] { advance(state); });
}

// Takes out what has ended and starts what may run. Always on the main thread.
void NSOperationQueue::advance(const std::shared_ptr<State>& state) {
    std::vector<std::shared_ptr<NSOperation>> unstarted, starting;
    bool emptied = false;
    {
        std::lock_guard lock(state->mutex);
        auto& all = state->operations;
        const size_t before = all.size();
        int running = 0;
        for (auto it = all.begin(); it != all.end();) {
            NSOperation& operation = **it;
            const bool waiting = operation.state_ == NSOperation::Waiting;
            if (waiting && operation.cancelled_) {
                operation.state_ = NSOperation::Finished;
                unstarted.push_back(*it);
            }
            if (operation.isFinished()) {
                it = all.erase(it);
                continue;
            }
            if (!waiting) {
                ++running;
            }
            ++it;
        }
        for (const auto& operation : all) {
            if (running >= state->width) break;
            if (operation->state_ != NSOperation::Waiting) continue;
            operation->state_ = NSOperation::Executing;
            starting.push_back(operation);
            ++running;
        }
        emptied = all.empty() && before > 0;
    }
    for (const auto& operation : unstarted) operation->endedUnstarted();
    for (const auto& operation : starting) operation->start();
    if (emptied && state->queue) state->queue->becameEmpty();
}
