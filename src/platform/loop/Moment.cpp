#include "platform/loop/Moment.h"

#include <cmath>
#include <ctime>

#include "platform/loop/RunLoop.h"

namespace {

/// Like the loop's own time, but it goes on while the machine sleeps.
double present() {
    const RunLoop& loop = RunLoop::main();
    if (loop.hasManualClock()) return loop.now();
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

}  // namespace

Moment::Moment() : time_(present()) {}

double Moment::ago() const {
    return std::round((present() - time_) * 1e6) / 1e6;
}
