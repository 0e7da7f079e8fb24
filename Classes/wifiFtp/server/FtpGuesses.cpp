#include "Classes/wifiFtp/server/FtpGuesses.h"

#include <arpa/inet.h>

#include <algorithm>
#include <cmath>

#include "platform/loop/RunLoop.h"

namespace {

// Seconds.
constexpr double FirstPause = 0.1, LongestPause = 60;
constexpr double TimeToForget = 3600;

/// A machine can give itself any number of IPv6 addresses in its network, so these count as one.
std::string sourceOf(const std::string& address) {
    constexpr size_t networkLength = 8;
    in6_addr bytes;
    if (inet_pton(AF_INET6, address.substr(0, address.find('%')).c_str(), &bytes) != 1) return address;
    return {reinterpret_cast<const char*>(bytes.s6_addr), networkLength};
}

}  // namespace

double FtpGuesses::waitFor(const std::string& address) {
    const std::lock_guard lock(mutex_);
    const double now = RunLoop::machineTime();
    std::erase_if(tries_, [now](const auto& entry) { return entry.second.next + TimeToForget < now; });
    Tries& tries = tries_[sourceOf(address)];
    const double start = std::max(now, tries.next);
    tries.next = start + std::min(FirstPause * std::exp2(tries.count++), LongestPause);
    return start - now;
}

void FtpGuesses::wasRight(const std::string& address) {
    const std::lock_guard lock(mutex_);
    tries_.erase(sourceOf(address));
}

int FtpGuesses::countOf(const std::string& address) const {
    const std::lock_guard lock(mutex_);
    const auto found = tries_.find(sourceOf(address));
    return found == tries_.end() ? 0 : found->second.count;
}
