#include "platform/loop/RunLoop.h"

#include <chrono>
#include <cmath>
#include <vector>

namespace {

const std::thread::id mainThread = std::this_thread::get_id();

// With a window system alongside, its events can't end our waiting, so we look at them this often.
constexpr int64_t hostPause = 2000;

// The most by which one wait moves a stopped clock on: in a longer one the machine stood still.
constexpr int64_t longestWait = 100'000;

int64_t toTicks(NSTimeInterval seconds) {
    return std::llround(std::max(seconds, 0.0) * 1e6);
}

double machineDate() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

}  // namespace

RunLoop& RunLoop::main() {
    static RunLoop* loop = new RunLoop;  // never deleted: workers may outlive the statics
    return *loop;
}

bool RunLoop::isMainThread() {
    return std::this_thread::get_id() == mainThread;
}

RunLoop::Ticks RunLoop::realTicks() {
    using namespace std::chrono;
    static const steady_clock::time_point start = steady_clock::now();
    return duration_cast<microseconds>(steady_clock::now() - start).count();
}

NSTimeInterval RunLoop::now() const {
    return double(ticks()) / 1e6;
}

NSTimeInterval RunLoop::date() const {
    return manual_ ? double(dateOffset_ + manualTicks_) / 1e6 : machineDate();
}

RunLoop::CallId RunLoop::callAfter(NSTimeInterval seconds, Call call) {
    return add(seconds, {0, std::move(call), {}});
}

RunLoop::CallId RunLoop::callAfter(NSTimeInterval seconds, Target target, Call call) {
    return add(seconds, {0, std::move(call), target});
}

RunLoop::CallId RunLoop::add(NSTimeInterval seconds, Pending pending) {
    const Ticks now = ticks();
    const Ticks due = now + toTicks(seconds);
    std::unique_lock lock(mutex_);
    const CallId id = pending.id = ++lastId_;
    const auto place = pending_.emplace(std::pair(due, id), std::move(pending)).first;
    const bool first = place == pending_.begin();
    Host* host = host_;
    lock.unlock();
    added_.notify_one();
    if (host && first) host->wakeAfter(double(due - now) / 1e6);
    return id;
}

void RunLoop::removeIf(const std::function<bool(const Pending&)>& condition) {
    // What a call holds may cancel calls itself when it goes, so it goes after the lock.
    std::vector<Pending> removed;
    std::lock_guard lock(mutex_);
    for (auto it = pending_.begin(); it != pending_.end();) {
        if (condition(it->second)) {
            removed.push_back(std::move(it->second));
            it = pending_.erase(it);
        } else {
            ++it;
        }
    }
}

void RunLoop::cancel(CallId call) {
    if (call) removeIf([call](const Pending& pending) { return pending.id == call; });
}

void RunLoop::cancelCallsFor(const Weakable* target) {
    removeIf([target](const Pending& pending) { return pending.target == target; });
}

void RunLoop::callOnMainThread(Call call, bool wait) {
    if (isMainThread()) return call();
    if (!wait) return post(std::move(call));
    std::mutex mutex;
    std::condition_variable ran;
    bool done = false;
    post([&] {
        call();
        std::lock_guard lock(mutex);
        done = true;
        ran.notify_one();
    });
    std::unique_lock lock(mutex);
    ran.wait(lock, [&] { return done; });
}

RunLoop::UnderWay RunLoop::beginWork() {
    ++work_;
    return UnderWay(this, [this](const void*) {
        --work_;
        added_.notify_one();
    });
}

bool RunLoop::hasDue(Ticks until) const {
    std::lock_guard lock(mutex_);
    return !pending_.empty() && pending_.begin()->first.first <= until;
}

bool RunLoop::runNext(Ticks until, CallId upTo) {
    Pending next;
    {
        std::lock_guard lock(mutex_);
        auto it = pending_.begin();
        while (it != pending_.end() && it->first.first <= until && it->second.id > upTo) ++it;
        if (it == pending_.end() || it->first.first > until) return false;
        if (manual_ && it->first.first > manualTicks_) manualTicks_ = it->first.first;
        next = std::move(it->second);
        pending_.erase(it);
    }
    if (!next.target.isGone()) next.call();
    return true;
}

void RunLoop::runTurn() {
    const Ticks until = ticks();
    CallId last;
    {
        std::lock_guard lock(mutex_);
        last = lastId_;
    }
    while (runNext(until, last)) {
    }
    Host* host;
    NSTimeInterval next = -1;
    {
        std::lock_guard lock(mutex_);
        host = host_;
        if (!pending_.empty()) next = std::max(0.0, double(pending_.begin()->first.first - ticks()) / 1e6);
    }
    if (host) host->wakeAfter(next);
}

void RunLoop::runAllUntil(Ticks until) {
    do {
        while (runNext(until, ~CallId(0))) {
        }
        if (host_) host_->handleEvents();
    } while (hasDue(until));
}

void RunLoop::runUntilIdle() {
    do {
        runAllUntil(ticks());
    } while (hasDue(ticks()));
}

void RunLoop::waitForCalls(Ticks atMost) {
    const Ticks start = realTicks();
    {
        std::unique_lock lock(mutex_);
        if (!pending_.empty()) atMost = std::min(atMost, pending_.begin()->first.first - ticks());
        if (host_) atMost = std::min(atMost, hostPause);
        if (manual_) atMost = std::min(atMost, longestWait);
        if (atMost > 0) added_.wait_for(lock, std::chrono::microseconds(atMost));
    }
    if (manual_) step(double(std::min(realTicks() - start, longestWait)) / 1e6);
}

bool RunLoop::runWhile(const std::function<bool()>& condition, NSTimeInterval atMost) {
    const Ticks end = ticks() + toTicks(atMost);
    for (;;) {
        // Not until nothing is due: a timer whose work takes longer than its pause always is.
        runAllUntil(ticks());
        if (!condition()) return true;
        const Ticks left = end - ticks();
        if (left <= 0) return false;
        waitForCalls(left);
    }
}

bool RunLoop::settle(NSTimeInterval atMost) {
    // A worker posts its result before it ends, so with none left all results are among the calls.
    return runWhile([this] { return work_ > 0 || hasDue(ticks()); }, atMost);
}

void RunLoop::useManualClock() {
    if (manual_) return;
    manualTicks_ = realTicks();
    dateOffset_ = std::llround(machineDate() * 1e6) - manualTicks_;
    manual_ = true;
}

void RunLoop::step(NSTimeInterval seconds) {
    const Ticks end = manualTicks_ + toTicks(seconds);
    runAllUntil(end);
    if (manualTicks_ < end) manualTicks_ = end;
}

void RunLoop::setDate(NSTimeInterval since1970) {
    dateOffset_ = std::llround(since1970 * 1e6) - manualTicks_;
}

void RunLoop::setHost(Host* host) {
    std::lock_guard lock(mutex_);
    host_ = host;
}
