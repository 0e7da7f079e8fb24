// The one run loop of the client, with its one clock. Timers, delayed calls, animations, scrolling and the
// answers of worker threads all hang on it, so that a test can step the clock by hand and see everything
// happen in order without ever sleeping. The window version runs the same loop under Qt's event loop.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

#include "platform/base/WeakRef.h"

/// Seconds.
using NSTimeInterval = double;

class RunLoop {
  public:
    using Call = std::function<void()>;
    using CallId = uint64_t;  // 0 is no call
    /// The object that a call is made for, or none. A call whose target is gone is dropped.
    using Target = WeakRef<const Weakable>;

    /// The loop of the main thread, which is the one that the program started on.
    static RunLoop& main();
    static bool isMainThread();

    // ---- the clock
    /// Seconds since the loop was made; never goes back. Timers and animations count in it.
    NSTimeInterval now() const;
    /// Seconds since 1970 for dates. Follows the machine's clock, or the stepped one.
    NSTimeInterval date() const;
    /// Seconds that pass whatever is done to the clock, for what waits on the world outside. Any thread.
    static NSTimeInterval machineTime() { return double(realTicks()) / 1e6; }

    // ---- calls
    /// Runs the call on the main thread on the next turn. Any thread.
    void post(Call call) { callAfter(0, std::move(call)); }
    /// Any thread. Calls run in the order of their times, those of the same time in the order asked for.
    CallId callAfter(NSTimeInterval seconds, Call call);
    /// Main thread, as a target may only be looked at there.
    CallId callAfter(NSTimeInterval seconds, Target target, Call call);
    void cancel(CallId call);
    /// Cancels every pending call that was made for this target.
    void cancelCallsFor(const Weakable* target);
    /// At once on the main thread. Elsewhere it is posted, and `wait` blocks the caller until it has run:
    /// hold no lock then.
    void callOnMainThread(Call call, bool wait);

    // ---- what is under way elsewhere
    /// Held by a request or a worker as long as an answer is still to come. Any thread.
    using UnderWay = std::shared_ptr<const void>;
    UnderWay beginWork();

    // ---- running
    /// Runs everything that is due now, and what that makes due now, until nothing is.
    void runUntilIdle();
    /// Runs what was due when it was called, and leaves what that posts for the next turn.
    void runTurn();
    /// Runs the loop in real time while the condition holds, at most so long; answers whether it ended
    /// before the time was up. For the few calls that must wait for an answer on the main thread.
    bool runWhile(const std::function<bool()>& condition, NSTimeInterval atMost);
    /// Runs in real time until nothing is due and no work is under way elsewhere, at most so long.
    bool settle(NSTimeInterval atMost);

    // ---- stepping by hand
    /// Stops the clock: from now on only step() moves it, and the real time that settle() waits.
    void useManualClock();
    bool hasManualClock() const { return manual_; }
    /// Moves the stopped clock on and runs all that falls due on the way, in the order of its times. What
    /// that starts counts from there.
    void step(NSTimeInterval seconds);
    /// Sets the date of a stopped clock (seconds since 1970); pending calls keep their distance.
    void setDate(NSTimeInterval since1970);

    // ---- the window system's own event loop
    /// What drives the loop from outside or must be served along with it.
    struct Host {
        virtual ~Host() = default;
        /// The next call is due in so many seconds (negative: none is pending). Any thread.
        virtual void wakeAfter(NSTimeInterval seconds) = 0;
        /// Handles the events of the window system that are waiting. Main thread.
        virtual void handleEvents() = 0;
    };
    void setHost(Host* host);

  private:
    using Ticks = int64_t;  // microseconds
    struct Pending {
        CallId id = 0;
        Call call;
        Target target;
    };
    RunLoop() = default;
    Ticks ticks() const { return manual_ ? manualTicks_.load() : realTicks(); }
    static Ticks realTicks();
    CallId add(NSTimeInterval seconds, Pending pending);
    bool runNext(Ticks until, CallId upTo);
    void runAllUntil(Ticks until);
    bool hasDue(Ticks until) const;
    void removeIf(const std::function<bool(const Pending&)>& condition);
    void waitForCalls(Ticks atMost);

    mutable std::mutex mutex_;
    std::condition_variable added_;
    std::map<std::pair<Ticks, CallId>, Pending> pending_;
    CallId lastId_ = 0;
    std::atomic<int> work_{0};
    std::atomic<bool> manual_{false};
    std::atomic<Ticks> manualTicks_{0};
    std::atomic<Ticks> dateOffset_{0};  // what a stopped clock adds to its ticks to give the date
    Host* host_ = nullptr;
};
