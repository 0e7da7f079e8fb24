// Work off the main thread. A thread gets plain copies of what it needs and posts its result back to the
// run loop.
#pragma once

#include <functional>
#include <mutex>

/// Not recursive; works with std::lock_guard.
class NSLock : public std::mutex {};

class NSThread {
  public:
    /// The run loop counts the work as under way until it returns.
    static void detachNewThread(std::function<void()> work);
    /// Ends the process at once, without waiting for other threads and without taking away what they use.
    /// What they were making hasn't taken its place yet, and the next start clears it away.
    [[noreturn]] static void endProcess(int status);
};
