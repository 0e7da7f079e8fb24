#include "platform/loop/Moment.h"

#include <cmath>
#include <ctime>

#include "platform/loop/RunLoop.h"

namespace {

double read(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

/// Like the loop's own time, but it goes on while the machine sleeps.
double present() {
    const RunLoop& loop = RunLoop::main();
    return loop.hasManualClock() ? loop.now() : read(CLOCK_BOOTTIME);
}

/// How long the machine has slept since it was started.
double allSleep() {
    return RunLoop::main().hasManualClock() ? 0 : read(CLOCK_BOOTTIME) - read(CLOCK_MONOTONIC);
}

}  // namespace

Moment::Moment() : time_(present()), sleepBefore_(allSleep()) {}

double Moment::ago() const {
    return std::round((present() - time_) * 1e6) / 1e6;
}

double Moment::asleep() const {
    return std::round(allSleep() - sleepBefore_);
}

Moment Moment::earlier(double seconds) const {
    Moment before = *this;
    before.time_ -= seconds;
    return before;
}
