#include "Classes/wifiFtp/server/FtpGuesses.h"

#include <algorithm>
#include <cmath>

#include "platform/loop/RunLoop.h"

namespace {

// Seconds.
constexpr double FirstPause = 0.1, LongestPause = 60;
constexpr double TimeToForget = 3600;

}  // namespace

double FtpGuesses::waitFor(const std::string& address) {
    const std::lock_guard lock(mutex_);
    const double now = RunLoop::machineTime();
    std::erase_if(tries_, [now](const auto& entry) { return entry.second.next + TimeToForget < now; });
    Tries& tries = tries_[address];
    const double start = std::max(now, tries.next);
    tries.next = start + std::min(FirstPause * std::exp2(tries.count++), LongestPause);
    return start - now;
}

void FtpGuesses::wasRight(const std::string& address) {
    const std::lock_guard lock(mutex_);
    tries_.erase(address);
}

int FtpGuesses::countOf(const std::string& address) const {
    const std::lock_guard lock(mutex_);
    const auto found = tries_.find(address);
    return found == tries_.end() ? 0 : found->second.count;
}
