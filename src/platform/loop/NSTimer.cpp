#include "platform/loop/NSTimer.h"

#include <cmath>

namespace {
// The shortest rhythm: one that repeats without a pause would never let the loop rest.
constexpr NSTimeInterval shortestInterval = 0.001;
}  // namespace

std::shared_ptr<NSTimer> NSTimer::scheduledTimerWithTimeInterval(NSTimeInterval seconds,
                                                                 RunLoop::Target target, Action action,
                                                                 bool repeats) {
    std::shared_ptr<NSTimer> timer(new NSTimer);
    timer->action_ = std::move(action);
    timer->target_ = target;
    timer->interval_ = repeats ? std::max(seconds, shortestInterval) : std::max(seconds, 0.0);
    timer->repeats_ = repeats;
    timer->schedule(RunLoop::main().now() + timer->interval_);
    return timer;
}

void NSTimer::schedule(NSTimeInterval due) {
    RunLoop& loop = RunLoop::main();
    // The loop holds the timer until it has fired or is invalidated.
    call_ = loop.callAfter(due - loop.now(), target_, [self = shared_from_this(), due] { self->fire(due); });
}

void NSTimer::fire(NSTimeInterval due) {
    if (!valid_) return;
    const Action action = action_;  // invalidate() may empty ours meanwhile
    if (repeats_) {
        const NSTimeInterval missed = std::floor((RunLoop::main().now() - due) / interval_ + 1e-6);
        schedule(due + (std::max(missed, 0.0) + 1) * interval_);
        action(*this);
    } else {
        action(*this);
        invalidate();
    }
}

void NSTimer::invalidate() {
    if (!valid_) return;
    valid_ = false;
    const auto self = shared_from_this();
    RunLoop::main().cancel(call_);
    action_ = nullptr;
}
