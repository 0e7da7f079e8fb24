// A timer on the main run loop, firing once or again and again. The loop keeps it while it is valid; the
// target is held weakly, and a timer whose target is gone ends by itself.
#pragma once

#include <functional>
#include <memory>

#include "platform/loop/RunLoop.h"

class NSTimer : public std::enable_shared_from_this<NSTimer> {
  public:
    using Action = std::function<void(NSTimer&)>;

    /// 0 seconds fires on the next turn. A repeating timer keeps to its rhythm and leaves out what it missed.
    static std::shared_ptr<NSTimer> scheduledTimerWithTimeInterval(NSTimeInterval seconds,
                                                                   RunLoop::Target target, Action action,
                                                                   bool repeats);

    void invalidate();
    bool isValid() const { return valid_; }

  private:
    NSTimer() = default;
    void schedule(NSTimeInterval due);
    void fire(NSTimeInterval due);

    Action action_;
    RunLoop::Target target_;
    NSTimeInterval interval_ = 0;
    bool repeats_ = false;
    bool valid_ = true;
    RunLoop::CallId call_ = 0;
};
